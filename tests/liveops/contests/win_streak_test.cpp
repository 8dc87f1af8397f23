#include <gtest/gtest.h>

#include <algorithm>

#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/ui/canvas.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/activity_model.h"
#include "modes/match/level_lists.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct CloudClimb : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 24; }}};
  WinStreakController& climb = *WinStreakController::Instance();
  CloudClimb() { ActivityModel::Instance().Take({FromCalendar("win_streak")}); }
  StorageActivityWinStreak& Record() { return *climb.Record(); }
  int64_t Coins() { return Currency::Get().Amount(201); }
  std::string Ago(int64_t seconds) { return std::to_string(int64_t(ServerTime::Get().NowMs()) - seconds * 1000); }
};

}  // namespace

TEST_F(CloudClimb, LeadsToTheTopByTouch) {
  EntryHost lobby{"ButtonWinStreak"};
  player.Tap("ButtonWinStreak");
  player.Play(1);
  player.Picture("climb_invitation");
  player.Tap("Root/PlayButton");
  player.Play(2.5);
  player.Picture("climb_crowd");
  ASSERT_TRUE(climb.IsInChallenge());
  player.Tap("Root/ContinueButton");
  player.Play(1);
  player.Picture("climb_start");
  player.Tap("Platform3");
  player.Play(0.5);
  player.Picture("climb_bubble");
  player.Tap("Root/Prize");
  player.Play(0.5);
  auto told = player.Find("Everyone who makes it to the top shares these coins.");
  ASSERT_TRUE(told);
  EXPECT_FALSE(told->GetAbove<RectMask>()) << "the mask of the sky would cut off the text";
  player.Tap("UIWinStreakMain(Clone)/Root/CloseButton");
  player.Play(1);
  for (int i = 0; i < 3; ++i) PlayLevel();
  EXPECT_EQ(Record().level, 3) << "steps are booked with the wins, before they are shown";
  player.Play(1.1);
  player.Tap("ButtonWinStreak");
  player.Play(1.2);
  player.Picture("climb_jump");
  player.Play(2);
  player.Picture("climb_third");
  player.Tap("UIWinStreakMain(Clone)/Root/CloseButton");
  player.Play(1);
  const int64_t coins = Coins();
  for (int i = 0; i < 4; ++i) PlayLevel();
  const int32_t prize = climb.MyPrize();
  EXPECT_EQ(Coins(), coins + prize);
  EXPECT_NEAR(prize, 1000, 300);
  EXPECT_FALSE(climb.StartChallenge()) << "only one climb in each turn";
  player.Play(1.1);
  player.Tap("ButtonWinStreak");
  player.Play(4);
  player.Picture("climb_top");
  player.Tap("Root/ContinueButton");
  player.Play(2);
  EXPECT_EQ(Coins(), coins + prize);
  Record().robotCount = 4;
  player.Tap("ButtonWinStreak");
  player.Play(1);
  player.Tap("Platform7");
  player.Play(0.5);
  player.Picture("climb_done");
  EXPECT_TRUE(player.Sees("At the top with you: 4"));
  EXPECT_EQ(std::ranges::count_if(player.Find("Scene/Heads")->Children(), &Node::Active), 5);
  EXPECT_TRUE(player.Sees("Come back for the next climb!"));
  EXPECT_EQ(player.Text("ButtonWinStreak/Time"), "Later");
}

TEST_F(CloudClimb, LostLevelEndsTheClimbForAWhile) {
  ASSERT_TRUE(climb.StartChallenge());
  PlayLevel();
  PlayLevel({}, false);
  EXPECT_FALSE(climb.IsInChallenge());
  EXPECT_EQ(Record().level, 1);
  EXPECT_FALSE(climb.StartChallenge());
  EXPECT_TRUE(climb.CanStartInTurn());
  Record().endChallengeTime = Ago(901);
  EXPECT_TRUE(climb.StartChallenge());
  EXPECT_EQ(Record().robotCount, 99);
}

TEST_F(CloudClimb, KilledLevelsAndLateLevelsDoNotCount) {
  climb.StartChallenge();
  PlayLevel();
  BeginLevel();
  PlayLevel();
  EXPECT_EQ(Record().level, 1) << "the killed level has ended the climb";
  EXPECT_FALSE(climb.IsInChallenge());
  RunLevelSteps(LevelEnd::Won).Detach();
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("UIWinStreakMain(Clone)")) << "after a win, only the lobby shows the fall";
  EXPECT_TRUE(climb.HasStep());

  Record().endChallengeTime = Ago(901);
  climb.StartChallenge();
  PlayLevel();
  Record().endChallengeTime = Ago(1);
  PlayLevel();
  EXPECT_EQ(Record().level, 1);
  EXPECT_FALSE(climb.IsInChallenge());
}

TEST_F(CloudClimb, AFallIsShownOnTheNextReturnHome) {
  const auto home = FindLobbyFeature("WinStreak").result;
  climb.StartChallenge();
  PlayLevel();
  EXPECT_FALSE(home({})) << "a rise isn't urgent";
  climb.TakeStep();
  BeginLevel();  // the game is killed during this level
  EXPECT_TRUE(home({}));
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIWinStreakMain(Clone)"));
}

TEST_F(CloudClimb, AStepIsShownAfterARestart) {
  climb.StartChallenge();
  PlayLevel();
  PlayLevel();
  StorageManager::Instance().FromJson(StorageManager::Instance().ToJson());
  EXPECT_TRUE(climb.HasRisen());
  const auto step = climb.TakeStep();
  ASSERT_TRUE(step);
  EXPECT_EQ(step->from, 1);
  EXPECT_GT(step->players, Record().robotCount + 1);
  EXPECT_FALSE(climb.HasStep()) << "the step is shown only once";
}

// The lobby checks every second for the next turn, even behind a level.
TEST_F(CloudClimb, ALevelBegunBeforeTheTurnsEndStillCounts) {
  climb.StartChallenge();
  for (int i = 0; i < 6; ++i) PlayLevel();
  const auto level = BeginLevel();
  auto run = FromCalendar("win_streak");
  run.start -= 43200'000;
  ActivityModel::Instance().Take({run});
  climb.TurnEnd();
  const int64_t coins = Coins();
  EndLevel(level);
  EXPECT_EQ(Coins(), coins + climb.MyPrize());
  climb.TurnEnd();
  EXPECT_TRUE(climb.HasRisen()) << "the last step hasn't been shown yet";
  EXPECT_TRUE(climb.CanStart());
  EXPECT_TRUE(FindLobbyFeature("WinStreak").news({}));
  player.Play(3);
  player.Picture("climb_top_after_the_turn");
  EXPECT_TRUE(player.Sees("UIWinStreakSuccess(Clone)"));
}

// The player has begun the level in time, and looks at the step after the end.
TEST_F(CloudClimb, StepBookedAfterTheEndStaysOpenUntilClosed) {
  climb.StartChallenge();
  const auto level = BeginLevel();
  Record().endChallengeTime = Ago(1);
  EndLevel(level);
  UIViewSystem::Instance()->Open("WinStreakMainPopup");
  player.Play(4);
  EXPECT_TRUE(player.Sees("UIWinStreakMain(Clone)"));
  EXPECT_EQ(player.Text("UIWinStreakMain(Clone)/Root/Countdown/Time"), "Ended");
  player.Tap("Root/ContinueButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("UIWinStreakMain(Clone)"));
}

TEST_F(CloudClimb, BoardStaysOpenAsTheLastTurnBegins) {
  auto run = FromCalendar("win_streak");
  for (auto* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 83 * 3600'000 - 3000;
  ActivityModel::Instance().Take({run});
  climb.StartChallenge();
  UIViewSystem::Instance()->Open("WinStreakMainPopup");
  player.Play(5);
  EXPECT_EQ(player.Text("UIWinStreakMain(Clone)/Root/TipsText"), "Come back for the next climb!");
}

TEST_F(CloudClimb, BadgeLeadsToTheLastTurnsUnseenStep) {
  climb.StartChallenge();
  PlayLevel();
  auto run = FromCalendar("win_streak");
  run.start -= 43200'000;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonWinStreak"};
  EXPECT_TRUE(player.Sees("ButtonWinStreak/Badge"));
  player.Tap("ButtonWinStreak");
  player.Play(4);
  player.Picture("climb_step_of_last_turn");
  EXPECT_TRUE(player.Sees("UIWinStreakMain(Clone)"));
  player.Tap("Root/ContinueButton");
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("ButtonWinStreak/Badge"));
}

TEST_F(CloudClimb, ANewTurnAllowsANewClimb) {
  climb.StartChallenge();
  for (int i = 0; i < 7; ++i) PlayLevel();
  EXPECT_TRUE(climb.IsFinished());
  auto run = FromCalendar("win_streak");
  run.start -= 43200'000;
  ActivityModel::Instance().Take({run});
  climb.TurnEnd();
  EXPECT_FALSE(climb.IsFinished());
  const auto invites = FindLobbyFeature("WinStreak").invites;
  ASSERT_TRUE(invites({}));
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"WinStreakWaitPopup"});
  EXPECT_FALSE(invites({})) << "the invitation doesn't come on each return";
  EXPECT_TRUE(climb.StartChallenge());
}
