#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "liveops/contests/boxing_duel/boxing_duel.h"
#include "liveops/framework/activity_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct ToyBoxing : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 53; }}};
  BoxingDuelActivityController& duel = *BoxingDuelActivityController::Instance();
  ToyBoxing() {
    auto run = FromCalendar("boxing_duel");
    run.start -= 6 * 3600'000;  // three hours into its second turn
    ActivityModel::Instance().Take({run});
  }
  StorageActivityBoxingDuel& Record() { return *duel.Record(); }
  int64_t Coins() { return Currency::Get().Amount(201); }
  // Lets time pass by moving all times of the duel back.
  void Later(uint64_t seconds) {
    Record().matchSuccessTime -= seconds * 1000;
    Record().robotLastAddTime -= seconds * 1000;
  }
};

}  // namespace

TEST_F(ToyBoxing, IsPlayedByTouch) {
  EntryHost lobby{"ButtonBoxingDuel"};
  player.Tap("ButtonBoxingDuel");
  player.Play(0.5);
  player.Picture("duel_free");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UIBoxingDuelHelp(Clone)"); }, 2)) << "the first visit shows help";
  player.Play(2);
  player.TapAt({270, 480});
  player.Play(1);
  player.Tap("Root/StartButton");
  EXPECT_TRUE(duel.IsPlaying()) << "an opponent is found at the tap, before the search is shown";
  player.Play(1);
  player.Picture("duel_search");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Found one!"); }, 5));
  player.Play(0.5);
  player.Picture("duel_found");
  player.Play(2);
  player.Picture("duel_gifts");
  player.Tap("ContinueButton");
  player.Play(2);
  player.Tap("UIBoxingDuelEntrance(Clone)/Root/CloseButton");
  player.Play(1);

  PlayLevel();
  PlayLevel({}, false);
  PlayLevel();
  EXPECT_EQ(Record().score, 10 + 6) << "the second level took two tries";
  player.Play(1.1);
  player.Tap("ButtonBoxingDuel");
  player.Play(1);
  player.Picture("duel_playing");
  player.Tap("UIBoxingDuelEntrance(Clone)/Root/CloseButton");
  player.Play(1);
  Record().score = 90;
  Later(7200);
  const int64_t coins = Coins();
  player.Play(1.1);
  player.Tap("ButtonBoxingDuel");
  player.Play(1);
  player.Picture("duel_won");
  player.Tap("Root/RewardButton");
  EXPECT_EQ(Coins(), coins + 100);
  EXPECT_TRUE(duel.Claim().empty());
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Picture("duel_later");
  EXPECT_FALSE(duel.CanStartMatch()) << "only one duel is possible in each turn";
}

TEST_F(ToyBoxing, TheRobotCatchesUpAndWinsTies) {
  ASSERT_FALSE(duel.PlayerMatch(BiUtil::ItemChangeReason::None).empty());
  EXPECT_TRUE(duel.PlayerMatch(BiUtil::ItemChangeReason::None).empty());
  Later(7200);
  const uint64_t begin = Record().matchSuccessTime;
  EXPECT_FALSE(duel.IsPlaying());
  EXPECT_EQ(*Record().robotLastAddTime - begin, 11 * 600'000u) << "a step that ends with the duel doesn't count";
  EXPECT_GT(*Record().robotScore, 0) << "the robot wins a tie";
  EXPECT_TRUE(duel.HasResult());
  EXPECT_FALSE(duel.HasReward());
  EXPECT_EQ(HistoryData().boxingDuelFailTimes, 1);
}

TEST_F(ToyBoxing, ARunningDuelEndsWithTheEvent) {
  for (bool wins : {true, false}) {
    ActivityModel::Instance().Take({FromCalendar("boxing_duel")});
    Record().matchSuccessTime = 0;
    duel.PlayerMatch(BiUtil::ItemChangeReason::None);
    PlayLevel();
    if (!wins) Record().robotScore = 99;
    auto run = FromCalendar("boxing_duel");
    for (uint64_t* time : {&run.start, &run.end}) *time -= run.end - ServerTime::Get().NowMs() + 1000;
    Record().matchSuccessTime = Record().robotLastAddTime = run.end - 60'000;
    ActivityModel::Instance().Take({run});
    EntryHost lobby{"ButtonBoxingDuel"};
    player.Play(1.1);
    player.Tap("ButtonBoxingDuel");
    player.Play(0.1);
    EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent());  // while the winner's crown appears
    player.Play(3);
    player.Picture(wins ? "duel_end_won" : "duel_end_lost");
    EXPECT_EQ(player.Find(wins ? "Own/Crown" : "Other/Crown")->Scale().x, 1);
    ASSERT_TRUE(player.Sees("Root/Sides")) << "the result stays on the screen";
    EXPECT_TRUE(player.Sees(wins ? "Knockout! You win!" : "That was the last duel. See you soon!"));
    if (wins) player.Tap("Root/RewardButton");
    EXPECT_FALSE(duel.HasReward());
    EXPECT_GE(Coins(), 100);
    player.LeaveWindows();
  }
}

TEST_F(ToyBoxing, LevelBegunInTimeCanStillDecideTheDuel) {
  duel.PlayerMatch(BiUtil::ItemChangeReason::None);
  const int32_t robot = HistoryData().boxingDuelRobotId;
  const auto level = BeginLevel();
  Later(7200);
  EXPECT_FALSE(duel.IsPlaying());
  Record().robotScore = 9;
  EndLevel(level);
  EXPECT_TRUE(duel.HasReward());
  EXPECT_EQ(HistoryData().boxingDuelRobotId, robot + 1) << "the next robot is stronger";
  EXPECT_EQ(HistoryData().boxingDuelFailTimes, 0);
}
