#include <gtest/gtest.h>

#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/ui/label.h"
#include "items/underway.h"
#include "liveops/contests/speed_race/speed_race.h"
#include "liveops/framework/activity_model.h"
#include "modes/match/level_lists.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct ToyRace : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 28; }}};
  SpeedRaceController& cars = *SpeedRaceController::Instance();
  ToyRace() { ActivityModel::Instance().Take({FromCalendar("speed_race")}); }
  StorageActivitySpeedRace& Record() { return *cars.Record(); }
  int64_t Coins() { return Currency::Get().Amount(201); }
  // Lets this many steps of the robots' clock pass.
  void Wait(int64_t steps) {
    Record().robotAddScoreTime =
        std::to_string(int64_t(ServerTime::Get().NowMs()) - steps * 1000 * cars.Race().Interval - 1);
  }
};

}  // namespace

TEST_F(ToyRace, IsWonByTouchAndPaidOnce) {
  EntryHost lobby{"ButtonSpeedRace"};
  player.Tap("ButtonSpeedRace");
  player.Play(1);
  player.Picture("race_offer");
  player.Tap("Root/PlayButton");
  player.Play(1.5);
  player.Picture("race_start");
  ASSERT_TRUE(cars.IsInChallenge());
  EXPECT_EQ(Record().robotList.Count(), 4u);
  player.Tap("UISpeedRaceMain(Clone)/Root/CloseButton");
  player.Play(1);

  PlayLevel();
  PlayLevel();
  PlayLevel({}, false);
  EXPECT_EQ(Record().myScore, 0) << "a lost level resets the score";
  PlayLevel();
  Wait(3);
  GetStorage<StorageGlobal>().avatarData.nameEffEndTime = ServerTime::Get().NowMs() + 60'000;
  const std::string longName = "Donaudampfschifffahrt";
  Record().robotList[0]->name = longName;
  player.Tap("ButtonSpeedRace");
  player.Play(3);
  player.Picture("race_running");
  ASSERT_TRUE(player.Sees(longName));
  EXPECT_GT(player.Find(longName)->Get<Label>()->Block().UsedSize(), 22) << "a long name must be readable";
  EXPECT_GT((*player.Find("Lane1/Car/Name")->Get<Label>()->text_color).a, 0) << "the player's name is golden";
  player.Tap("UISpeedRaceMain(Clone)/Root/CloseButton");
  player.Play(1);
  const int64_t coins = Coins();
  for (int i = 0; i < 3; ++i) PlayLevel();
  EXPECT_EQ(Coins(), coins + 50) << "only the win that ends the race pays";
  EXPECT_EQ(Record().myScore, 3);
  player.Play(1.1);
  player.Tap("ButtonSpeedRace");
  player.Play(2.2);
  player.Picture("race_won");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Tap("UISpeedRaceMain(Clone)/Root/CloseButton");
  player.Play(1);
  player.Picture("race_next");
  EXPECT_TRUE(player.Sees("Silver race"));
  EXPECT_EQ(Coins(), coins + 50);
  EXPECT_EQ(cars.Race().WinScore, 4);
}

// The player needn't wait until the car has arrived.
TEST_F(ToyRace, ClosingAWonRaceEarlyStillShowsThePrize) {
  Currency::Get().Add(ResourceId::Coin, 1000, {});
  ASSERT_TRUE(cars.StartChallenge());
  for (int i = cars.Race().WinScore; i > 0; --i) PlayLevel();
  const int64_t before = Coins() - 50;
  UIViewSystem::Instance()->Open("SpeedRaceMainPopup");
  player.Play(0.5);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), before);
  player.Tap("Root/CloseButton");
  EXPECT_EQ(ShownAmount(ResourceId::Coin), before);
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  EXPECT_TRUE(player.Sees("Silver race")) << "the next race is offered as usual";
}

TEST_F(ToyRace, RobotsDriveByTheClockUntilSomebodyWins) {
  ASSERT_TRUE(cars.StartChallenge());
  Wait(1);
  cars.CheckRobots();
  EXPECT_EQ(Record().excuteAddTimes, 1);
  Record().myScore = 1;
  Record().robotList[0]->score = 1;
  const auto level = BeginLevel();
  EXPECT_EQ(cars.Places().front(), 1) << "the score is at stake, but not lost yet";
  EndLevel(level, {}, false);
  PlayLevel();
  Wait(500);
  PlayLevel();
  EXPECT_TRUE(cars.HasWinner());
  EXPECT_EQ(Record().myScore, 1) << "a robot had won before this level ended";
  int32_t winners = 0;
  for (auto robot : Record().robotList) winners += robot->score >= cars.Race().WinScore;
  EXPECT_EQ(winners, 1);
  const int32_t steps = Record().excuteAddTimes;
  EXPECT_LT(steps, 500);
  Wait(5);
  cars.CheckRobots();
  EXPECT_EQ(Record().excuteAddTimes, steps);

  const auto result = cars.Settle();
  EXPECT_TRUE(result.over && !result.won && result.more);
  EXPECT_EQ(Record().raceLevel, 1) << "a lost race is repeated";
  EXPECT_FALSE(cars.IsInChallenge());
}

TEST_F(ToyRace, WinningAllRacesMakesTheNextEventHarder) {
  for (int race = 1; race <= 5; ++race) {
    ASSERT_TRUE(cars.StartChallenge());
    for (int i = cars.Race().WinScore; i > 0; --i) PlayLevel();
    EXPECT_EQ(cars.Settle().more, race < 5);
  }
  EXPECT_FALSE(cars.IsOpen());
  auto next = FromCalendar("speed_race");
  next.id = "speed_race-2";
  ActivityModel::Instance().Take({next});
  ASSERT_TRUE(cars.StartChallenge());
  int32_t sum = 0;
  for (auto robot : Record().robotList) sum += robot->difficult;
  EXPECT_EQ(sum, 3 + 5 + 6 + 8) << "the last event was won, so the third group of robots races";
}

TEST(ToyRaceInALevel, QuittingShowsTheRaceProgressThatWouldBeLost) {
  MatchPlayer player(24);
  ActivityModel::Instance().Take({FromCalendar("speed_race")});
  ASSERT_TRUE(SpeedRaceController::Instance()->StartChallenge());
  ASSERT_TRUE(player.Start());
  UIViewSystem::Instance()->Open("UITMatchLevelInterruptController");
  player.Play(1);
  for (int i = 0; i < 4 && !player.Sees("1/3"); ++i) player.Tap("QuitButton"), player.Play(0.5);
  EXPECT_TRUE(player.Sees("1/3"));
  player.Picture("race_stake");
}

TEST(ToyRaceAtHome, WonRaceIsShownEvenAfterTheEventsEnd) {
  MatchPlayer player(60, {.save = [] {
                       GetStorage<StorageGlobal>().extension.Set("CanShowCG", "false");
                       GetStorage<StorageGlobal>().story.finishedStory.Add(101);
                     }});
  auto run = FromCalendar("speed_race");
  ActivityModel::Instance().Take({run});
  GoHome(FsmStateType::Launch);
  player.LeaveWindows();
  auto& cars = *SpeedRaceController::Instance();
  ASSERT_TRUE(cars.StartChallenge());
  cars.Record()->myScore = cars.Race().WinScore - 1;
  auto match = player.Start();
  run.end = ServerTime::Get().NowMs() - 1;
  run.rewardEnd = run.end + 3600'000;
  ActivityModel::Instance().Take({run});
  ASSERT_FALSE(cars.IsOpen());
  match->Win();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Well done!"); }));
  player.Play(1);
  player.Tap("Root/PlayButton");
  ASSERT_TRUE(player.Waits([&] {
    if (player.Sees("Test ad")) player.Tap("Close");
    return player.Sees("UISpeedRaceMain(Clone)");
  }));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); }));
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Picture("race_over");
  EXPECT_TRUE(player.Sees("First across the line!")) << "no next race is announced";
  player.Tap("UISpeedRaceMain(Clone)/Root/PlayButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("Silver race")) << "there is no next race";
}
