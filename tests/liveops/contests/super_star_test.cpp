#include <gtest/gtest.h>

#include "core/services/currency_service.h"
#include "liveops/contests/super_star/super_star.h"
#include "liveops/framework/activity_model.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct StarCup : testing::Test {
  int32_t place = 3;
  bool answers = true;
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 42; },
                 .answers = {Answers<wire::CListMultipleLeaderboards, wire::SListMultipleLeaderboards>(
                     [this](auto& ask, auto& answer) { return List(ask, answer); })}}};
  SuperStarController& cup = *SuperStarController::Instance();
  ListedEvent run = FromCalendar("super_star");
  StarCup() { ActivityModel::Instance().Take({run}); }

  int List(const wire::CListMultipleLeaderboards& ask, wire::SListMultipleLeaderboards& answer) {
    if (!answers) return 1;
    auto& list = (*answer.mutable_leaderboards())["super_star"];
    const auto& own = ask.query_list(0).update_data();
    for (int32_t rank = 1; rank <= 20; ++rank) {
      auto& row = *list.add_leaderboard_entries();
      row.set_rank(uint64_t(rank));
      row.set_score(rank == place ? uint64_t(std::stoi(own.score())) : uint64_t(200 - rank));
      row.set_extra(rank == place ? own.extra() : R"({"name":"Rival)" + std::to_string(rank) + R"("})");
      if (rank == place) *list.mutable_me() = row;
    }
    return 0;
  }
  void End() {
    run.end = run.start + 1;
    ActivityModel::Instance().Take({run});
  }
};

}  // namespace

TEST_F(StarCup, WinStreaksMultiplyStarsUpToFiveTimes) {
  const int32_t multiples[] = {1, 2, 3, 4, 5, 5};
  int32_t score = 0;
  for (int32_t multiple : multiples) {
    EXPECT_EQ(cup.Multiple(), multiple);
    PlayLevel();
    EXPECT_EQ(cup.Score(), score += 3 * multiple);
    EXPECT_EQ(cup.StreakBefore(), std::min(multiple - 1, 4)) << "the win window animates from this streak";
  }
  PlayLevel({}, false);
  EXPECT_EQ(cup.Multiple(), 1);
  PlayLevel();
  EXPECT_EQ(cup.Score(), score + 3);
}

TEST_F(StarCup, CountsOnlyLevelsAfterTheOneThatUnlocksIt) {
  GetStorage<StorageTMatch>().mainLevel = 40;
  PlayLevel();
  EXPECT_EQ(cup.Score(), 3) << "the level after the unlocking one counts";
  GetStorage<StorageTMatch>().mainLevel = 39;
  PlayLevel();
  EXPECT_EQ(cup.Score(), 3);
}

TEST(StreaksInALevel, QuittingALevelWarnsAboutThem) {
  for (const char* event : {"super_star", "island_decoration"}) {
    MatchPlayer player(60);
    ActivityModel::Instance().Take({FromCalendar(event)});
    PlayLevel();
    ASSERT_TRUE(player.Start());
    UIViewSystem::Instance()->Open("UITMatchLevelInterruptController");
    player.Play(1);
    player.Tap("QuitButton");
    player.Play(1.5);
    EXPECT_TRUE(player.Sees("Your streak goes back to zero!")) << event;
    EXPECT_TRUE(player.Sees("Steps/Level2/Selected")) << event << " shows what would be lost";
    player.Picture(std::string("stake_") + event);
  }
}

TEST_F(StarCup, ShowsTheRankFromTheStart) {
  cup.Record()->score = 60;  // the game was closed right after a level
  cup.Record()->myRank = 9;
  answers = false;  // no network at first
  EntryHost lobby{"ButtonSuperStar"};
  player.Play(1.5);
  EXPECT_EQ(player.Text("ButtonSuperStar/Stock/Text"), "#9");
  answers = true;
  player.Play(13);
  EXPECT_EQ(player.Text("ButtonSuperStar/Stock/Text"), "#3");
}

TEST_F(StarCup, ShowsTheRankingAndPaysItsPrizeOnce) {
  EntryHost lobby{"ButtonSuperStar"};
  player.Tap("ButtonSuperStar");
  player.Play(1);
  player.Picture("cup_invitation");
  player.Tap("UISuperStarLock(Clone)/Root/CloseButton");
  player.Play(1);
  PlayLevel();
  PlayLevel();
  player.Play(1.5);
  player.Picture("cup_lobby");
  EXPECT_EQ(player.Text("ButtonSuperStar/Stock/Text"), "#3");
  player.Tap("ButtonSuperStar");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/Streak"); }));
  player.Play(1);
  player.Picture("cup_ranks");
  player.Tap("UISuperStarMain(Clone)/Root/CloseButton");
  player.Play(1);

  End();
  player.Play(1.1);
  answers = false;
  player.Play(61);  // the last answer is too old by now
  player.Tap("ButtonSuperStar");
  player.Play(6);
  EXPECT_FALSE(player.Sees("Root/ContinueButton")) << "without the server's answer, no rank is paid";
  answers = true;
  player.Play(61);
  player.Tap("ButtonSuperStar");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }));
  player.Play(1);
  player.Picture("cup_end");
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Root/ContinueButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 400);
  EXPECT_TRUE(cup.Claim(3).items.empty());
  player.Play(3);
  player.Picture("cup_prize");
  EXPECT_FALSE(cup.InReward());
}
