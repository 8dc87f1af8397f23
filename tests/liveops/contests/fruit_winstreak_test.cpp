#include <gtest/gtest.h>

#include <set>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/contests/fruit_winstreak/fruit_winstreak.h"
#include "liveops/framework/activity_model.h"
#include "lobby/lobby_task_system.h"
#include "progress/home_param.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct FruitMachine : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 37; }}};
  FruitWinstreakController& fruits = *FruitWinstreakController::Instance();
  FruitMachine() { ActivityModel::Instance().Take({FromCalendar("fruit_winstreak")}); }
};

}  // namespace

TEST_F(FruitMachine, WinsInARowPayAPrizeByTouch) {
  EntryHost lobby{"ButtonFruitWinstreak"};
  EXPECT_TRUE(Pops("FruitWinstreak"));
  player.Play(1);
  player.Picture("fruit_invitation");
  player.Tap("Root/PlayButton");
  player.Play(2);
  player.Picture("fruit_lesson");
  player.TapAt({300, 300});
  player.Play(2);
  player.TapAt({300, 300});
  player.Play(1);
  player.Picture("fruit_start");
  player.Tap("UIFruitWinstreakMain(Clone)/Root/CloseButton");
  player.Play(1);

  PlayLevel();
  PlayLevel({}, false);
  EXPECT_EQ(fruits.Wins(), 0);
  PlayLevel();
  PlayLevel();
  PlayLevel();
  player.Play(1.1);
  player.Tap("ButtonFruitWinstreak");
  player.Play(1.5);
  player.Tap("Root/ClaimButton");
  EXPECT_EQ(fruits.Record()->claimedIds.Count(), 1u) << "the prize is drawn and granted at the tap";
  EXPECT_EQ(fruits.Wins(), 1) << "wins that the pull didn't need are kept";
  player.Play(1);
  player.Picture("fruit_spins");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/PlayButton"); }));
  player.Play(0.5);
  player.Picture("fruit_won");
}

TEST_F(FruitMachine, TheCoinCounterRisesOnlyWhenTheLightStops) {
  for (int32_t id = 1; id < 9; ++id) fruits.Record()->claimedIds.Add(id);  // only coins are left
  fruits.Record()->curRound = 9;
  while (!fruits.HaveReward()) PlayLevel();
  const int64_t coins = ShownAmount(ResourceId::Coin);
  UIViewSystem::Instance()->Open("FruitWinstreakMainPopup");
  player.Play(1.5);
  while (player.FollowsLesson()) player.Play(1.5);
  player.Tap("Root/ClaimButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500) << "the coins are granted immediately";
  EXPECT_EQ(ShownAmount(ResourceId::Coin), coins) << "the counter waits until the light stops";
  EXPECT_TRUE(player.Waits([&] { return ShownAmount(ResourceId::Coin) == coins + 500; }));
}

TEST_F(FruitMachine, HasRoomForMorePrizes) {
  auto run = FromCalendar("fruit_winstreak");
  const size_t first = run.tables.find('{', run.tables.find("\"reward\""));
  for (int32_t id = 10; id <= 12; ++id)
    run.tables.insert(first, R"({"Id":)" + std::to_string(id) +
                                 R"(,"RewardIds":[11,12,13],"RewardCnts":[1,1,1],"Rate":10,"Round":1},)");
  ++run.end;
  ActivityModel::Instance().Take({run});
  UIViewSystem::Instance()->Open("FruitWinstreakMainPopup");
  player.Play(1);
  player.Picture("fruit_more");
  Vec3 cell[4], item[4], bar[4];
  player.Find("Cell1")->Rectangle()->WorldCorners(cell);
  player.Find("Cell1/Items")->Child(1)->Rectangle()->WorldCorners(item);  // the first is a template
  player.Find("Root/Bar")->Rectangle()->WorldCorners(bar);
  EXPECT_LT(cell[2].y, bar[0].y) << "the prizes don't cover the progress bar";
  EXPECT_GT(item[0].x, cell[0].x);
}

TEST_F(FruitMachine, GivesEachPrizeOnceAndThenCloses) {
  std::set<int32_t> given;
  for (int32_t round = 1; round <= 9; ++round) {
    EXPECT_FALSE(fruits.Claim());
    while (!fruits.HaveReward()) PlayLevel();
    auto drawn = fruits.Claim();
    ASSERT_TRUE(drawn);
    EXPECT_LE(drawn->Round, round);
    EXPECT_TRUE(given.insert(drawn->Id).second);
  }
  EXPECT_FALSE(fruits.IsOpen());
}

TEST_F(FruitMachine, KilledLevelsAndTheUnlockingLevelAddNoWins) {
  PlayLevel();
  const auto level = BeginLevel();
  EXPECT_EQ(fruits.Record()->winstreakCnt, 0) << "the saved streak is already lost during the level";
  EXPECT_EQ(fruits.Wins(), 1) << "the level still shows the win at stake";
  EndLevel(level, {}, false);
  GetStorage<StorageTMatch>().mainLevel = 33;
  PlayLevel();
  EXPECT_EQ(fruits.Wins(), 0);
}

TEST_F(FruitMachine, PopsUpWhenFullUntilThePrizeIsDrawn) {
  using Popup = FruitWinstreakController::Popup;
  auto pops = [&] {
    const Popup due = fruits.PopsUp();
    if (due != Popup::None) fruits.OnPopped(due);
    return due;
  };
  auto back = [&](bool won) {
    PlayLevel({}, won);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::BackFromTMatch);
    return pops();
  };
  EXPECT_EQ(pops(), Popup::Start);
  EXPECT_EQ(pops(), Popup::Main) << "the machine also pops up once a day";
  EXPECT_EQ(back(true), Popup::None);
  EXPECT_EQ(back(true), Popup::Main);
  EXPECT_EQ(back(true), Popup::Main) << "the prize hasn't been drawn yet";
  fruits.Claim();
  EXPECT_EQ(back(false), Popup::Main) << "the player sees that all wins are lost";
}

TEST(FruitMachineAtHome, PopsUpAgainWhenItIsFullAgain) {
  MatchPlayer player(60, {.save = [] {
                       GetStorage<StorageGlobal>().extension.Set("CanShowCG", "false");
                       GetStorage<StorageGlobal>().story.finishedStory.Add(101);
                     }});
  ActivityModel::Instance().Take({FromCalendar("fruit_winstreak")});
  GoHome(FsmStateType::Launch);
  player.LeaveWindows();
  auto& fruits = *FruitWinstreakController::Instance();
  fruits.Record()->started = true;
  for (int pull = 0; pull < 2; ++pull) {
    while (!fruits.HaveReward()) PlayLevel();
    LobbyTaskSystem::Instance()->Start(LobbyList::TripleMatch);
    ASSERT_TRUE(player.Waits([&] { return player.Sees("UIFruitWinstreakMain(Clone)"); })) << "pull " << pull;
    player.Play(1);
    ASSERT_TRUE(player.Tap("UIFruitWinstreakMain(Clone)/Root/ClaimButton"));
    player.Play(8);
    player.LeaveWindows();
  }
}

TEST(FruitMachineAtHome, OffersTheNextLevelOnlyOnce) {
  MatchPlayer player(60, {.save = [] {
                       GetStorage<StorageGlobal>().extension.Set("CanShowCG", "false");
                       GetStorage<StorageGlobal>().story.finishedStory.Add(101);
                     }});
  ActivityModel::Instance().Take({FromCalendar("fruit_winstreak")});
  Currency::Get().Add(ResourceId::Key, 1, {});  // something can be built before the level, so it isn't news afterwards
  GoHome(FsmStateType::Launch);
  player.LeaveWindows();
  auto& fruits = *FruitWinstreakController::Instance();
  fruits.Record()->started = true;
  fruits.Record()->winstreakCnt = fruits.Needed() - 1;
  player.Start()->Win();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Well done!"); }));
  player.Play(1);
  player.Tap("Root/PlayButton");
  player.Waits([&] { return player.Sees("Test ad") && player.Tap("Close"); }, 5);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UIFruitWinstreakMain(Clone)"); }, 5));
  player.Play(1);
  fruits.Claim();
  fruits.RefreshViews();
  player.Play(0.1);
  player.Tap("UIFruitWinstreakMain(Clone)/Root/PlayButton");
  player.Play(1);
  player.Tap("UILevelPreparation(Clone)/Root/CloseButton");
  player.Play(1.5);
  EXPECT_FALSE(player.Sees("UILevelPreparation(Clone)")) << "the player has declined the next level";
  EXPECT_EQ(GetStorage<StorageTMatch>().closePrepareTime, 0u) << "the next win offers a level again";
}

TEST_F(FruitMachine, APrizeThatIsDueSurvivesALostLevel) {
  fruits.OnPopped(FruitWinstreakController::Popup::Start);
  for (int i = 0; i < 2; ++i) PlayLevel();
  BeginLevel();  // the game is killed during this level
  PlayLevel({}, false);
  EXPECT_TRUE(fruits.HaveReward());
  EXPECT_TRUE(FindLobbyFeature("FruitWinstreak").result({})) << "a prize that is due always shows";
  player.Play(2);
  player.TapAt({300, 300});  // the first lesson
  player.Play(2);
  player.TapAt({300, 300});
  player.Play(1);
  player.Picture("fruit_due");
  EXPECT_FALSE(player.Sees("UIFruitWinstreakMain(Clone)/Root/CloseButton"));
  ASSERT_TRUE(player.Tap("Root/ClaimButton"));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UIFruitWinstreakMain(Clone)/Root/CloseButton"); }));
}
