#include <gtest/gtest.h>

#include <map>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "engine/data/random.h"
#include "minigames/cooking/cooking.h"
#include "minigames/hub/little_game_manager.h"
#include "tests/play/player.h"

using namespace engine;
using MiniCooking::Item;
using MiniCooking::Kitchen;

namespace {

struct KitchenTest : testing::Test {
  Player player;
  Config::MiniCookingConfigManager& tables = *Config::MiniCookingConfigManager::Instance();
  const MiniCooking::Level& level = tables.LevelList().at(0);
  Item Cook(Kitchen& kitchen) {
    Item item = kitchen.NewItem();
    for (int32_t device : {1, 2, 3}) kitchen.Process(item, kitchen.Config().Id * 100 + device);
    return item;
  }
  void EnterLevel() {
    AddStates(Main::Game()->Fsm());
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    ModelOf(MiniCooking::kGame).EnterLevel(1, LevelEntry::Play);
    player.Play(1.5);
  }
};

TEST_F(KitchenTest, MachinesCostMoneyAndRaiseThePriceOfDishes) {
  Kitchen kitchen(level);
  kitchen.Enter();
  auto batter = tables.GetDevice(101), berries = tables.GetDevice(102);
  EXPECT_EQ(kitchen.Money(), 60);
  EXPECT_EQ(Cook(kitchen).Price, 7) << "the dish has no berries yet";
  ASSERT_TRUE(kitchen.Buy(*berries));
  EXPECT_EQ(kitchen.Money(), 0);
  EXPECT_FALSE(kitchen.Buy(*batter));
  EXPECT_EQ(kitchen.LevelOf(101), 1);
  EXPECT_FALSE(kitchen.Sell(Cook(kitchen)));
  EXPECT_EQ(kitchen.Money(), 9);
  EXPECT_EQ(kitchen.Done(), 0) << "the dish doesn't count, because the task requires better machines";
  kitchen.AddMoney(100000);
  for (int i = 0; i < 9; ++i) kitchen.Buy(*batter);
  EXPECT_EQ(kitchen.LevelOf(101), batter->MaxLevel);
  EXPECT_EQ(kitchen.Money(), 100009 - 70 - 140 - 280 - 560);
  EXPECT_FALSE(kitchen.HasPlace(1));
  EXPECT_TRUE(kitchen.BuyPlace(1));
  EXPECT_FALSE(kitchen.BuyPlace(1)) << "the place is already bought";
}

TEST_F(KitchenTest, ReplayHasItsOwnTask) {
  {
    Kitchen kitchen(level);
    kitchen.Enter();
    kitchen.AddMoney(100000);
    for (int32_t device : {101, 102, 103})
      while (kitchen.Buy(*tables.GetDevice(device))) {
      }
    for (int i = 0; i < 39; ++i) EXPECT_FALSE(kitchen.Sell(Cook(kitchen)));
    EXPECT_LT(kitchen.Progress(), 100) << "machines that are better than required add no progress";
    EXPECT_TRUE(kitchen.Sell(Cook(kitchen)));
    EXPECT_FALSE(kitchen.Sell(Cook(kitchen))) << "the task is completed only once";
    EXPECT_EQ(kitchen.Progress(), 100);
  }
  for (int visit = 0; visit < 2; ++visit) {
    Kitchen again(level);
    again.Enter();
    EXPECT_EQ(again.Present().task->Type, "cash");
    EXPECT_EQ(again.Done(), 0);
    int sold = 1;
    while (!again.Sell(Cook(again))) ++sold;
    EXPECT_EQ(sold, (1000 + 52) / 53);
  }
}

TEST_F(KitchenTest, NewTableVersionResetsTheRecord) {
  Kitchen(level).Enter();
  auto record = GetStorage<StorageMiniCooking>().levels[0];
  record->money = 5000;
  record->upgrade.Set(102, 3);
  record->version = 0;
  EXPECT_EQ(Kitchen(level).Money(), 60);
  EXPECT_EQ(Kitchen(level).LevelOf(102), 0);
  record->isFinished = true;
  record->money = 5000;
  record->version = 0;
  EXPECT_EQ(Kitchen(level).Money(), 5000) << "a finished kitchen keeps its money and gets all machines";
  EXPECT_EQ(Kitchen(level).LevelOf(103), 5);
  EXPECT_EQ(Kitchen(level).MainProgress(), 100);
}

// Plays each kitchen like a player who taps without delay, and always buys the cheapest machine that the task needs.
TEST_F(KitchenTest, EachKitchenTakesAFewMinutes) {
  for (auto& row : tables.LevelList()) {
    Kitchen kitchen(row);
    kitchen.Enter();
    float seconds = 6;
    for (bool done = false; !done && seconds < 2000; seconds += float(kitchen.Cooldown()) + 0.3f) {
      done = kitchen.Sell(Cook(kitchen));
      RowRef<MiniCooking::DeviceUpgrade> best;
      for (int32_t id : kitchen.Config().UpgradeDevices)
        if (auto device = tables.GetDevice(id); !kitchen.IsMax(*device))
          if (!best || kitchen.PriceOf(*device) < kitchen.PriceOf(*best)) best = device;
      if (best) kitchen.Buy(*best);
    }
    RecordProperty(row.Icon, int(seconds));
    std::printf("%s: %d seconds\n", row.Icon.c_str(), int(seconds));
    EXPECT_GT(seconds, 90) << row.Icon;
    EXPECT_LT(seconds, 480) << row.Icon;
  }
}

// Played by touch, with the fox's lessons for beginners.
TEST_F(KitchenTest, LessonsLeadFromTheFirstDishToTheWin) {
  auto& game = ModelOf(MiniCooking::kGame);
  EnterLevel();
  player.Picture("kitchen_lesson");
  EXPECT_TRUE(player.Sees("Tap here to serve a dish!"));
  ASSERT_TRUE(player.Tap("M0"));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("This machine makes the dish worth more."); }));
  player.Play(0.6);  // the player reads it first
  player.Picture("kitchen_cooks");
  EXPECT_TRUE(player.Sees("Tap to continue"));
  player.TapAt({270, 400});
  Kitchen kitchen(level);
  EXPECT_EQ(kitchen.Money(), 60);
  player.Play(5);
  player.Picture("kitchen_machines");
  EXPECT_EQ(kitchen.Money(), 67);
  EXPECT_TRUE(player.Sees("Buy better machines! You will earn money faster."));
  EXPECT_FALSE(player.Sees("Tap to continue")) << "only a tap on a machine goes on";
  ASSERT_TRUE(player.Tap("Berry Basket"));
  EXPECT_EQ(kitchen.Money(), 7) << "the tap that the lesson asks for buys the machine";
  EXPECT_EQ(kitchen.LevelOf(102), 1);

  kitchen.AddMoney(100000);
  for (int32_t device : {101, 102, 103})
    while (kitchen.Buy(*tables.GetDevice(device))) {
    }
  while (kitchen.Done() < 39) kitchen.Sell(Cook(kitchen));
  ASSERT_TRUE(player.Tap("M0"));
  ASSERT_TRUE(player.Waits([&] { return game.GetPassTimes(1) == 1; }));
  player.Play(2);
  player.Picture("kitchen_won");
  EXPECT_TRUE(player.Sees("ContinueButton"));
  EXPECT_TRUE(player.Sees("Feat"));  // what was needed: 40 dishes
  EXPECT_TRUE(player.Sees("40"));
  player.TapAt({10, 10});
  player.Play(1.5);
  EXPECT_TRUE(player.Sees("ContinueButton")) << "a tap that was meant for dishes must not close the window";
}

// A player who has bought a machine before the first dish has no money left.
TEST_F(KitchenTest, BuyingLessonStaysHiddenWithoutMoney) {
  EnterLevel();
  Kitchen kitchen(level);
  ASSERT_TRUE(kitchen.Buy(*tables.GetDevice(102)));
  ASSERT_TRUE(player.Tap("M0"));
  for (int i = 0; i < 20; ++i) {
    player.Play(0.5);
    if (player.Sees("This machine makes the dish worth more.")) player.TapAt({270, 400});
    ASSERT_FALSE(player.Sees("Buy better machines! You will earn money faster."));
  }
  EXPECT_GT(kitchen.Money(), 0);
}

// Fingers slip when players tap for dishes as fast as they can.
TEST_F(KitchenTest, SlippingTapStillServesADish) {
  FinishLessons();
  EnterLevel();
  Kitchen kitchen(level);
  const int32_t before = kitchen.Money();
  player.Drag("M0", {40, 0}, 0.1);
  EXPECT_TRUE(player.Waits([&] { return kitchen.Money() > before; }, 20));
}

// No button of that window is where the player taps for dishes.
TEST_F(KitchenTest, WinWindowReactsToTheFirstTap) {
  FinishLessons();
  EnterLevel();
  Kitchen kitchen(level);
  kitchen.AddMoney(100000);
  for (int32_t device : {101, 102, 103})
    while (kitchen.Buy(*tables.GetDevice(device))) {
    }
  while (kitchen.Done() < 39) kitchen.Sell(Cook(kitchen));
  ASSERT_TRUE(player.Tap("M0"));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }, 20));
  player.Play(0.6);
  player.Tap("ContinueButton");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("ContinueButton"));
}

}  // namespace
