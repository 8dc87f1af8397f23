#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "liveops/collect/team_collect/team_collect.h"
#include "liveops/framework/activity_model.h"
#include "net/protocol/team_api.pb.h"
#include "storage/common.h"
#include "storage/event_collections.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kMe = 7, kMate = 8, kTeam = 5;
constexpr int32_t kCups = 712;  // as toys

// Counts for the team like the game's server. With `losesAnswers`, it counts, but its answers never arrive.
struct TeamServer {
  std::map<std::string, std::map<int64_t, int64_t>> runs;
  std::map<int64_t, int64_t>& brought = runs[FromCalendar("collect_guild").id];
  bool losesAnswers = false;
  int uploads = 0;

  TeamServer() { brought[kMate] = 100; }
  int Fill(wire::TeamActivityInfo& info, const std::string& run) {
    info.set_team_id(kTeam);
    info.set_activity_id(run);
    int64_t sum = 0;
    for (auto [id, count] : runs[run]) {
      auto* member = info.add_members();
      member->set_player_id(id);
      member->set_name("Mate" + std::to_string(id));
      member->set_progress(count);
      sum += count;
    }
    info.set_progress(sum);
    return 0;
  }
  std::vector<ServerAnswer> Answers() {
    return {::Answers<wire::CGetTeamActivityInfo, wire::SGetTeamActivityInfo>(
                [this](auto& ask, auto& answer) { return Fill(*answer.mutable_info(), ask.activity_id()); }),
            ::Answers<wire::CUpdateTeamActivity, wire::SUpdateTeamActivity>([this](auto& ask, auto& answer) {
              ++uploads;
              runs[ask.activity_id()][kMe] += ask.increment();
              return losesAnswers ? 1 : Fill(*answer.mutable_info(), ask.activity_id());
            }),
            ::Answers<wire::CGetMyTeamInfo, wire::SGetMyTeamInfo>(
                [](auto&, auto& answer) { return answer.set_team_id(kTeam), 0; })};
  }
};

struct TeamCollect : testing::Test {
  TeamServer server;
  Player player{{.save =
                     [] {
                       GetStorage<StorageTMatch>().mainLevel = 32;
                       GetStorage<StorageCommon>().playerId = uint64_t(kMe);
                       GetStorage<StorageTeam>().teamId = kTeam;
                     },
                 .answers = server.Answers()}};
  CollectGuildController& cups = *CollectGuildController::Instance();
  ListedEvent run = FromCalendar("collect_guild");
  TeamCollect() {
    ActivityModel::Instance().Take({run});
    player.Waits([&] { return cups.IsOpen(); });
  }

  void Win(int32_t count) {
    PlayLevel({{kCups, count}});
    player.Play(1);
  }
};

}  // namespace

TEST_F(TeamCollect, TheTeamFillsBoxesThatOpenByTouch) {
  ASSERT_TRUE(cups.IsInCollecting());
  EntryHost lobby{"ButtonGuildCollection"};
  Win(15);
  EXPECT_EQ(cups.Total(), 115);
  EXPECT_EQ(server.brought[kMe], 15);
  player.Tap("ButtonGuildCollection");
  player.Play(1);
  player.Picture("team_chest");
  EXPECT_EQ(player.Text("Root/Bar/Text"), "115/120");
  Win(5);
  EXPECT_TRUE(player.Sees("Your team has filled a chest. Open it!"));
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Root/ContinueButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50) << "the coins are granted before a window shows them";
  EXPECT_EQ(cups.Claimed(), 1);
  EXPECT_TRUE(cups.Claim().empty());
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(3);
  EXPECT_EQ(player.Text("Root/Bar/Text"), "120/320");
  EXPECT_TRUE(cups.IsCollecting());
  Win(500);
  EXPECT_FALSE(cups.IsCollecting()) << "nothing is left to miss";
  EXPECT_FALSE(cups.Claim().empty());
  EXPECT_FALSE(cups.Claim().empty());
  EXPECT_TRUE(cups.Claim().empty());
  player.Play(0.1);
  EXPECT_FALSE(cups.IsOpen()) << "the event ends with the last box";
}

TEST_F(TeamCollect, CollectedItemsCountOnceDespiteLostAnswers) {
  server.losesAnswers = true;
  Win(12);
  EXPECT_EQ(server.brought[kMe], 12);
  server.losesAnswers = false;
  Win(6);
  EXPECT_EQ(server.brought[kMe], 18);
  const int uploads = server.uploads;
  player.Play(130);
  EXPECT_EQ(server.uploads, uploads) << "nothing is uploaded when nothing is new";
  server.brought[kMe] = 30;  // on another device
  player.Play(61);
  EXPECT_EQ(*CollectGuildRecord().collectNum, 30);
  EXPECT_EQ(cups.Total(), 130);
}

TEST_F(TeamCollect, LeavingTheTeamEndsItUntilTheNextRun) {
  GetStorage<StorageTeam>().teamId = 0;
  EventDispatcher::Instance().DispatchEvent(TeamLeaveSuccessEvent());
  player.Play(1);
  EXPECT_FALSE(cups.IsOpen());
  GetStorage<StorageTeam>().teamId = kTeam;
  EventDispatcher::Instance().DispatchEvent(TeamJoinTeamSuccessEvent());
  player.Play(1);
  EXPECT_FALSE(cups.IsOpen());
  run.id = "next";
  ActivityModel::Instance().Take({run});
  EXPECT_TRUE(player.Waits([&] { return cups.IsOpen(); }));
}

TEST_F(TeamCollect, FullBoxIsPaidEvenAfterBeingKickedOut) {
  Win(50);
  GetStorage<StorageTeam>().teamId = 0;
  EventDispatcher::Instance().DispatchEvent(EventName::TEAM_KICK_OUT);
  player.Play(1);
  const int64_t coins = Currency::Get().Amount(201);
  const auto comesHome = [] { return FindLobbyFeature("CollectGuild").prize({}); };
  ASSERT_TRUE(comesHome());
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(3);
  constexpr auto kNotice = "You're no longer in that team. You can join the next Team Treasure in your new one.";
  EXPECT_FALSE(player.Sees(kNotice)) << "it mustn't cover the gifts";
  player.Tap("ContinueButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees(kNotice));
  player.LeaveWindows();
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50);
  EXPECT_FALSE(comesHome());
}

TEST_F(TeamCollect, SendsNobodyOnWhoHasLeftTheTeam) {
  Win(50);
  GetStorage<StorageTeam>().teamId = 0;
  EventDispatcher::Instance().DispatchEvent(TeamLeaveSuccessEvent());
  player.Play(1);
  ASSERT_TRUE(FindLobbyFeature("CollectGuild").prize({}));
  player.Play(1);
  player.Tap("Root/ContinueButton");
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(1);
  player.Picture("team_collect_left");
  EXPECT_FALSE(player.Sees("Root/Boxes")) << "the next box can't be theirs";
  EXPECT_TRUE(player.Sees("You're no longer in that team. You can join the next Team Treasure in your new one."));
}

// The player's new team has filled its boxes without them. What the player brought to the old team counts only for that
// one.
TEST(TeamCollectAnew, BoxesFilledByANewTeamAreNotPaid) {
  TeamServer server;
  std::string save;
  ListedEvent run;
  {
    Player player{{.save =
                       [] {
                         GetStorage<StorageTMatch>().mainLevel = 32;
                         GetStorage<StorageCommon>().playerId = uint64_t(kMe);
                         GetStorage<StorageTeam>().teamId = kTeam;
                       },
                   .answers = server.Answers()}};
    auto& cups = *CollectGuildController::Instance();
    run = FromCalendar("collect_guild");
    ActivityModel::Instance().Take({run});
    player.Waits([&] { return cups.IsOpen(); });
    PlayLevel({{kCups, 5}});
    player.Play(1);
    GetStorage<StorageTeam>().teamId = 0;
    EventDispatcher::Instance().DispatchEvent(TeamLeaveSuccessEvent());
    player.Play(1);
    server.brought = {{kMate, 5000}};  // of the next team
    GetStorage<StorageTeam>().teamId = kTeam + 1;
    EventDispatcher::Instance().DispatchEvent(TeamJoinTeamSuccessEvent());
    player.Play(1);
    EXPECT_FALSE(cups.CanClaim());
    save = StorageManager::Instance().ToJson();
  }
  Player player{{.save = [&] { StorageManager::Instance().FromJson(save); }, .answers = server.Answers()}};
  auto& now = *CollectGuildController::Instance();
  ActivityModel::Instance().Take({run});
  player.Play(2);
  EXPECT_TRUE(now.Left());
  EXPECT_FALSE(now.CanClaim());
  EXPECT_EQ(server.brought[kMe], 0);
  EXPECT_FALSE(FindLobbyFeature("CollectGuild").prize({}));
  player.Play(1);
  player.Picture("boxes_of_the_next_team");
}

TEST_F(TeamCollect, FullBoxStaysClaimableWhenTheNextRunBegins) {
  Win(50);
  run.id = "next";
  ActivityModel::Instance().Take({run});
  Win(9);
  EXPECT_EQ(cups.Total(), 150) << "new cups don't count until the old box is claimed";
  EXPECT_FALSE(cups.Claim().empty());
  player.Play(1);
  EXPECT_EQ(cups.Total(), 0);
  EXPECT_EQ(cups.Claimed(), 0);
  EXPECT_TRUE(cups.IsInCollecting());
}

TEST_F(TeamCollect, ItsWindowOffersLivesForTheTeam) {
  UIViewSystem::Instance()->Open("CollectGuildMainPopup");
  player.Play(1);
  EXPECT_FALSE(player.Sees("Lives for the Team"));
  player.Tap("Root/CloseButton");
  player.Play(1);
  ActivityModel::Instance().Take({run, FromCalendar("guild_life")});
  UIViewSystem::Instance()->Open("CollectGuildMainPopup");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Lives for the Team"));
  player.Picture("team_collect_lives");
}

TEST_F(TeamCollect, ClosingAfterTheEndPaysAllFullBoxes) {
  Win(400);
  CollectGuildRecord().endTime = std::to_string(ServerTime::Get().NowMs() - 1000);
  UIViewSystem::Instance()->Open("CollectGuildMainPopup");
  player.Play(1);
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Root/CloseButton");
  const int64_t won = Currency::Get().Amount(201) - coins;
  EXPECT_EQ(cups.Claimed(), 2);
  EXPECT_GT(won, 0);
  player.LeaveWindows();
  EXPECT_EQ(Currency::Get().Amount(201) - coins, won);
}
