#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "daily/newbe_task/newbe_task.h"
#include "engine/ui/graphic.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

namespace {

using Due = NewbeTaskController::Due;

struct FirstTasks : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 5; }}};
  NewbeTaskController& ladder = *NewbeTaskController::Instance();
  StorageNewbeTask& record = GetStorage<StorageGlobal>().newbeTask;
  static void Raise(const char* name) { EventDispatcher::Instance().DispatchEventImmediately(name); }
  void Reach(int32_t level) {
    GetStorage<StorageTMatch>().mainLevel = level;
    Raise("TMATCH_GAME_WIN");
  }
};

TEST_F(FirstTasks, BoxesOpenOneAfterTheOther) {
  EXPECT_FALSE(ladder.IsOpen());
  Raise("LOGIN_SUCCESS");
  Raise("DecorationEnterFinish");
  ASSERT_TRUE(ladder.IsOpen());
  EXPECT_EQ(ladder.StateOf(1), ENewbeTaskState::NoReward);
  EXPECT_EQ(ladder.StateOf(2), ENewbeTaskState::Lock);
  EXPECT_NEAR(double(ladder.StartsInMs(2)), 86'400'000, 1000) << "the second box starts at midnight";
  EXPECT_EQ(ladder.DueAtHome(), Due::Welcome);
  ladder.OnShown(Due::Welcome);
  EXPECT_EQ(ladder.DueAtHome(), Due::Nothing);
  Reach(10);
  EXPECT_TRUE(ladder.Claim().empty()) << "level 10 isn't won yet";
  Reach(11);
  EXPECT_EQ(ladder.DueAtHome(), Due::Reward);
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_EQ(ladder.Claim().size(), 3u);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 200);
  EXPECT_TRUE(ladder.Claim().empty());

  Reach(31);
  for (auto info : record.taskInfos) info->startTime = 1;
  EXPECT_TRUE(ladder.Claim().empty()) << "a box starts only with a win or a new day";
  ladder.NewDay();
  EXPECT_FALSE(ladder.Claim().empty());
  EXPECT_FALSE(ladder.Claim().empty());
  EXPECT_FALSE(ladder.IsOpen());
  Raise("DecorationEnterFinish");
  EXPECT_FALSE(ladder.IsOpen()) << "the tasks can be done only once";
}

TEST_F(FirstTasks, WinCountsEvenIfTheGameIsKilledAfterwards) {
  Raise("DecorationEnterFinish");
  GetStorage<StorageTMatch>().mainLevel = 11;
  Raise("LOGIN_SUCCESS");
  EXPECT_EQ(ladder.DueAtHome(), Due::Reward) << "the reward doesn't wait for the greeting";
  EXPECT_FALSE(ladder.Claim().empty());
}

TEST_F(FirstTasks, GiftIsGrantedAtHomeInOneWindow) {
  Raise("DecorationEnterFinish");
  auto comes = FindLobbyFeature("NewbeTask").news;
  EXPECT_FALSE(comes({}));
  Reach(11);
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_TRUE(comes({}));
  EXPECT_EQ(Currency::Get().Amount(201), coins + 200);
  player.Play(1);
  player.Picture("first_tasks_gift");
  EXPECT_TRUE(player.Tap("ContinueButton"));
  player.Play(1);
  EXPECT_EQ(UIViewSystem::Instance()->OpenViews().size(), 0u) << "the window with the cake doesn't open as well";
  EXPECT_FALSE(comes({}));
}

TEST_F(FirstTasks, TheLastGiftShowsHowTheCakeIsFinished) {
  Raise("DecorationEnterFinish");
  EXPECT_TRUE(FindLobbyFeature("NewbeTaskGreeting").news({}));
  player.Play(1);
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"NewbeTaskBeginPopup"});
  EXPECT_FALSE(FindLobbyFeature("NewbeTaskGreeting").news({})) << "the greeting comes only once";
  Reach(31);
  for (auto info : record.taskInfos) info->startTime = 1;
  ladder.NewDay();
  for (int box = 1; box < 3; ++box) EXPECT_FALSE(ladder.Claim().empty());
  EXPECT_TRUE(FindLobbyFeature("NewbeTask").news({}));
  for (auto* button : {"ClaimButton", "ContinueButton"}) {
    ASSERT_TRUE(player.Waits([&] { return player.Sees(button); }));
    player.Play(1);
    player.Tap(button);
  }
  player.Play(1.2);
  player.Picture("first_tasks_done");
  EXPECT_TRUE(player.Sees("Guests")) << "guests come to eat the finished cake";
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Cake"); }));
}

TEST_F(FirstTasks, TheNextBoxWaitsForTomorrow) {
  Raise("DecorationEnterFinish");
  Reach(11);
  EXPECT_FALSE(ladder.Claim().empty());
  EntryHost lobby{"Button3DayTask"};
  player.Play(1.1);
  player.Tap("Button3DayTask");
  player.Play(1);
  player.Picture("first_tasks_tomorrow");
  EXPECT_EQ((*player.Find("PlayButton/Face")->Get<engine::Image>()->sprite)->name, "button_steel");
  ASSERT_TRUE(player.Tap("Root/PlayButton"));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("The next task begins tomorrow.")) << "the tap explains why the box is locked";
}

TEST_F(FirstTasks, DoNotStartForPlayersPastTheFirstGoal) {
  GetStorage<StorageTMatch>().mainLevel = 11;
  Raise("DecorationEnterFinish");
  EXPECT_FALSE(ladder.IsOpen());
}

TEST_F(FirstTasks, CakeGrowsByALayerForEachClaimedBox) {
  Raise("DecorationEnterFinish");
  EntryHost lobby{"Button3DayTask"};
  player.Play(1.1);
  player.Tap("Button3DayTask");
  player.Play(1);
  player.Picture("first_tasks");
  player.Tap("Root/CloseButton");
  player.Play(1);
  Reach(31);
  for (auto info : record.taskInfos) info->startTime = 1;
  ladder.NewDay();
  player.Tap("Button3DayTask");
  for (int box = 1; box <= 3; ++box) {
    ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton") || player.Sees("ContinueButton"); })) << box;
    player.Play(2);
    EXPECT_FALSE(player.Find("Cake")->Child(size_t(box) - 1)->ActiveSelf()) << "the layer appears after the claim";
    if (player.Sees("ClaimButton")) player.Tap("ClaimButton");
    ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); })) << box;
    player.Play(1);
    player.Tap("ContinueButton");
    player.Play(1.2);
    player.Picture("first_tasks_" + std::to_string(box));
    EXPECT_TRUE(player.Find("Cake")->Child(size_t(box) - 1)->ActiveSelf());
  }
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Cake"); })) << "the window closes after the last box";
}

}  // namespace
