#include <gtest/gtest.h>

#include "config/game_system_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/leader_board.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "items/avatar_model.h"
#include "net/protocol/team_api.pb.h"
#include "social/ranks/season.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/play/pops.h"
#include "tests/social/at_home.h"
#include "ui/effects/shiny_effect.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using List = LeaderBoardManager::List;
constexpr int64_t kSelf = 9, kEnd = 1796000100000;  // 100 seconds after the tests begin

struct Boards {
  int players = 30, asked = 0;
  int own = 0;  // the player's place; 0: not on the board
  int64_t score = 50;
  bool keysFail = false, listsFail = false;
  std::string now = "2026_10", last = "2026_7";

  void Fill(wire::LeaderBoardEntry& entry, int rank, const std::string& board) const {
    const bool teams = board.starts_with("team_");
    const int64_t id = rank == own && !teams ? kSelf : 100 + rank;
    entry.set_leader_board_entry_id(std::to_string(id));
    entry.set_rank(uint64_t(rank));
    entry.set_score(uint64_t(500 - rank));
    entry.set_extra(
        teams
            ? R"({"TeamId":)" + std::to_string(id) + R"(,"TeamName":"Club )" + std::to_string(rank) + R"(","Badge":7})"
            : R"({"PlayerName":"Ann)" + std::to_string(rank) +
                  R"(","TeamId":5,"TeamName":"Sunny \"5\"","PlayerExtra":"{\"nameEffectEndTime\":2000000000000}"})");
  }
  std::vector<ServerAnswer> Answers() {
    return {::Answers<wire::CGetLeaderBoard, wire::SGetLeaderBoard>([this](auto& ask, auto& answer) {
              ++asked;
              if (listsFail) return 1;
              for (int rank = 1; rank <= players; ++rank)
                Fill(*answer.add_leader_board_entries(), rank, ask.leader_board_id());
              if (score && !ask.leader_board_id().starts_with("team_")) {
                answer.mutable_me()->set_score(uint64_t(score));
                answer.mutable_me()->set_rank(uint64_t(own ? own : players + 1));
              }
              return 0;
            }),
            ::Answers<wire::CGetLocalLeaderBoard, wire::SGetLocalLeaderBoard>([this](auto&, auto& answer) {
              for (int rank = 1; rank <= 2; ++rank)
                Fill(*(*answer.mutable_leader_boards())["US"].add_leader_board_entries(), rank, "player");
              return 0;
            }),
            ::Answers<wire::CTeamPing, wire::STeamPing>([](auto&, auto&) { return 0; }),
            ::Answers<wire::CGetSeasonKey, wire::SGetSeasonKey>([this](auto&, auto& answer) {
              if (keysFail) return 1;
              answer.set_current_season_key(now);
              answer.set_last_season_key(last);
              answer.set_current_season_end_timestamp(kEnd);
              return 0;
            }),
            ::Answers<wire::CGetHallOfFame, wire::SGetHallOfFame>([this](auto&, auto& answer) {
              for (const char* season : {"2026_7", "2026_10"}) {
                auto* entry = answer.add_entries();
                entry->set_season_key(std::string("player_global_") + season);
                for (int rank = 1; rank <= 3; ++rank) Fill(*entry->add_top_entries(), rank, "player");
              }
              return 0;
            })};
  }
};
struct RankPlayer : Player {
  explicit RankPlayer(Boards& boards, bool knows = true)
      : Player({.nowMs = 1796000000000,
                .save =
                    [] {
                      GetStorage<StorageTMatch>().mainLevel = 25;
                      GetStorage<StorageCommon>().playerId = kSelf;
                      GetStorage<StorageTeam>().showedLeaderBoardHelp = true;
                    },
                .answers = boards.Answers()}) {
    if (knows) Tell("2027_1_3", "2026_10_12");  // some servers also name the last month
  }
  void Tell(const std::string& now, const std::string& last) {
    LeaderBoardUpdateSeasonKeyEvent season;
    season.CurrentSeasonKey = now;
    season.LastSeasonKey = last;
    season.CurrentSeasonEndTimestamp = 1806537600000;
    EventDispatcher::Instance().DispatchEvent(season);
    Play(0.2);
  }
};
LeaderBoardManager& Seasons() { return *LeaderBoardManager::Instance(); }
const SeasonBoard& Global() { return Seasons().Board(List::Global); }

}  // namespace

TEST(Season, EachBoardListsThePlayerOnce) {
  Boards boards{.players = 37};
  RankPlayer player(boards);
  Seasons().Ask(List::Global);
  player.Play(0.2);
  ASSERT_EQ(Global().rows.size(), 38u);
  EXPECT_EQ(Global().own, 37);
  EXPECT_EQ(Global().Own()->rank, 38);
  EXPECT_EQ(Global().rows[0].teamName, "Sunny \"5\"");

  const int asked = boards.asked;
  Seasons().Ask(List::Global);
  player.Play(0.2);
  EXPECT_EQ(boards.asked, asked) << "an answer must be reused for a minute";
  boards.own = 4;
  player.Play(61);
  Seasons().Ask(List::Global);
  player.Play(0.2);
  ASSERT_EQ(Global().rows.size(), 37u) << "the player has moved up, and must not be listed twice";
  EXPECT_EQ(Global().own, 3);
}

// For players who come every day, the game already knows the keys when a season ends.
TEST(Season, CanEndWhileItsBoardIsOpen) {
  Boards boards{.players = 3};
  RankPlayer player(boards, false);
  struct LoggedIn : AccountService {
    LoginStatus Status() const override { return LoginStatus::Login; }
    Service<AccountService> service{this};
  } account;
  GoHomeAndConnect(player);
  UIViewSystem::Instance()->Open("LeaderBoardMainPopup");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Ann1"); }));
  boards.now = "2027_1";
  boards.last = "2026_10";
  player.Play(170);
  auto& tables = *GameSystemConfigManager::Instance();
  const int32_t badge = tables.GetBadgeIdByRank(*tables.GetLeaderBoardSeasonRewardsConfig("2026_10"), 4);
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(badge)) << "the badge must be granted while a window is open";
  EXPECT_TRUE(player.Sees("Ann1")) << "the new season's board must be shown";
}

TEST(Season, GrantsItsBadgeOnlyToPlayersWithAScore) {
  for (const bool played : {false, true}) {
    Boards boards{.players = 3, .score = played ? 50 : 0};
    RankPlayer player(boards);
    auto& tables = *GameSystemConfigManager::Instance();
    const int32_t badge = tables.GetBadgeIdByRank(*tables.GetLeaderBoardSeasonRewardsConfig("2026_10"), 4);
    ASSERT_GT(badge, 0);
    EXPECT_EQ(Pops("Season"), played);
    EXPECT_EQ(AvatarModel::Instance()->IsUnlocked(badge), played);
    if (!played) continue;
    player.Play(0.6);
    player.Picture("rank_badge");
    player.Tap("ClaimButton");
    player.Play(1.5);
    EXPECT_FALSE(Pops("Season")) << "the badge must be shown only once";
  }
}

TEST(Season, GrantsNothingAgainAfterAnUpdate) {
  Boards boards{.players = 3};
  RankPlayer player(boards, false);
  auto& tables = *GameSystemConfigManager::Instance();
  AvatarModel::Instance()->UnLock(
      tables.GetBadgeIdByRank(*tables.GetLeaderBoardSeasonRewardsConfig("2026_10"), 4));  // by an older version
  const int64_t coins = Currency::Get().Amount(int32_t(ResourceId::Coin));
  player.Tell("2027_1", "2026_10");
  EXPECT_FALSE(Pops("Season"));
  EXPECT_EQ(Currency::Get().Amount(int32_t(ResourceId::Coin)), coins);
}

TEST(Season, BadgesRepeatAfterTheTablesLastSeason) {
  Boards boards{.players = 3};
  RankPlayer player(boards, false);
  const auto& rows = GameSystemConfigManager::Instance()->LeaderBoardSeasonRewardsList();
  ASSERT_EQ(rows.back().SeasonKey, "2028_10");
  player.Tell("2029_4", "2029_1");
  EXPECT_EQ(Seasons().Badges(), &rows[1]);
  const int32_t badge = GameSystemConfigManager::Instance()->GetBadgeIdByRank(rows[0], 4);
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(badge));
  EXPECT_TRUE(Seasons().ShowHelp());
}

TEST(Season, ShowsItsBoards) {
  Boards boards{.own = 20};
  RankPlayer player(boards);
  GoHomeAndConnect(player);
  UIViewSystem::Instance()->Open("LeaderBoardMainPopup");
  player.Play(0.5);
  player.Picture("rank_global");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Ann1"); }));
  player.Play(0.6);
  player.Picture("rank_global");
  EXPECT_TRUE(player.Sees("OwnPin")) << "the player's row must stay visible";
  player.Drag("RankList", {0, 2600}, 0.2);
  player.Play(2);
  player.Picture("rank_global_down");
  EXPECT_TRUE(player.Sees("OwnPin"));

  player.Tap("TeamsButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Club 2"); }));
  EXPECT_FALSE(player.Find("Club 5")->Get<ShinyEffect>()->Enabled()) << "only players may have golden names, not teams";
  player.Play(0.3);
  player.Picture("rank_teams");
  player.Tap("LocalButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Ann2"); }));
  player.Tap("HallOfFameButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Autumn season 2026"); }));
  player.Play(0.3);
  player.Picture("rank_fame");
  Seasons().ShowHelp();
  player.Play(0.6);
  player.Picture("rank_help");
}

// The server may fail to tell which season it is, or to send its list, although the connection holds.
TEST(Season, OffersToTryAgainIfItsBoardCannotBeLoaded) {
  Boards boards{.players = 3, .keysFail = true, .listsFail = true};
  RankPlayer player(boards, false);
  GoHomeAndConnect(player);
  UIViewSystem::Instance()->Open("LeaderBoardMainPopup");
  for (bool* fails : {&boards.keysFail, &boards.listsFail}) {
    player.Play(2);
    player.Picture("rank_failed");
    EXPECT_TRUE(player.Sees("The rankings can't be reached right now. Please try again."));
    EXPECT_LT(boards.asked, 20) << "the game must not repeat the request by itself all the time";
    *fails = false;
    ASSERT_TRUE(player.Tap("RetryButton"));
  }
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Ann1"); }, 2));
  EXPECT_FALSE(player.Sees("RetryButton"));
}

// Only a place that the server has reported counts.
TEST(Season, StatisticsRecordThePlayersPlace) {
  struct Heard : AnalyticsService {
    std::vector<std::vector<std::string>> places;
    void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override {
      if (type == BiUtil::GameEventClickTopPlayers) places.push_back(data);
    }
  };
  for (const int64_t score : {0, 50}) {
    Boards boards{.own = 20, .score = score};
    RankPlayer player(boards);
    player.Play(61);  // the first lists are old by then
    Heard heard;
    Service<AnalyticsService> service(&heard);
    Seasons().Ask(List::Global);
    Seasons().Ask(List::Local);
    player.Play(0.2);
    ASSERT_EQ(Global().own, 19);
    ASSERT_EQ(heard.places.size(), score ? 1u : 0u);
    if (score) EXPECT_EQ(heard.places[0], (std::vector<std::string>{"20", "50", "global"}));
  }
}

TEST(Season, HallOfFameLoadsOnceThereIsANetwork) {
  Boards boards{.own = 20};
  RankPlayer player(boards);
  UIViewSystem::Instance()->Open("LeaderBoardMainPopup");
  player.Play(0.5);
  player.Tap("HallOfFameButton");
  player.Play(0.5);
  player.Picture("rank_offline");
  EXPECT_TRUE(player.Sees("The rankings can't be reached. Trying again…"));
  GoHomeAndConnect(player);
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Autumn season 2026"); }));
}
