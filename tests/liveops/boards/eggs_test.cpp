#include <gtest/gtest.h>

#include <functional>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/framework/activity_model.h"
#include "progress/clock.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct EggMeadow : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 44; }}};
  EggEvent& eggs = *SmashEggController::Instance();
  EggMeadow() { ActivityModel::Instance().Take({FromCalendar("smash_egg")}); }

  void Give(int32_t hammers, BiUtil::ItemChangeReason reason = {}) {
    CommonUtils::AddRewards(std::vector<ItemData>{{52, hammers}}, {.reason = reason});
  }
  // Takes over what the calendar lists this many hours later.
  void Pass(int hours) {
    auto run = FromCalendar("smash_egg");
    for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= uint64_t(hours) * 3600'000;
    ActivityModel::Instance().Take({run});
  }
};

}  // namespace

TEST_F(EggMeadow, IsPlayedByTouch) {
  ASSERT_TRUE(eggs.IsOpen());
  EXPECT_FALSE(eggs.CanShow()) << "the event invites the player first";
  ASSERT_TRUE(Pops("SmashEgg"));
  player.Play(1);
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"UISmashEggEntrance"});
  EXPECT_FALSE(eggs.PopsUp()) << "the invitation comes only once a day";
  EntryHost lobby{"ButtonSmashEgg", "ButtonSmashEggGiftPack"};
  player.Play(1.1);
  player.Tap("ButtonSmashEgg");
  player.Play(1);
  player.Tap("Egg0");  // without a hammer
  player.Play(1);
  player.Tap("FreeButton");
  player.Play(1);
  player.Picture("eggs_tasks");
  player.Tap("Task1/ClaimButton");
  player.Play(1.5);
  EXPECT_EQ(eggs.Hammers(), 1);
  player.Tap("UISmashEggTask(Clone)/Root/CloseButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("hand/Hand")) << "a hand shows where to use the hammer";
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Egg0");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 15) << "the reward is granted before the hammer falls";
  player.Tap("Egg0");
  EXPECT_EQ(eggs.Hammers(), 0);
  player.Play(1);
  player.Picture("eggs_smashed");
  player.Tap("Egg1");
  player.Play(1);
  player.Picture("eggs_packs");
  player.Tap("UISmashEggGiftPack(Clone)/Root/CloseButton");
  player.Play(1);
  Give(30);
  player.Play(0.1);
  for (int32_t egg = 1; eggs.Level() == 1; ++egg) player.Tap("Egg" + std::to_string(egg));
  player.Play(3);
  player.Picture("eggs_next");
  EXPECT_FALSE(eggs.IsSmashed(0)) << "no egg of the next board is smashed yet";
}

TEST_F(EggMeadow, SecondEggEventShowsThePortraitFrameToWin) {
  EXPECT_EQ(eggs.FrameToWin(), 0);
  ActivityModel::Instance().Take({FromCalendar("smash_egg_2")});
  EggEvent& second = *SmashEgg2Controller::Instance();
  EXPECT_EQ(second.FrameToWin(), 1112);
  EXPECT_EQ(second.Stages().size(), 3u);
  second.OnPopped();
  EntryHost lobby{"ButtonSmashEgg2"};
  player.Play(1.1);
  player.Tap("ButtonSmashEgg2");
  player.Play(1);
  EXPECT_EQ(player.Text("BoxItem3/Level"), "8") << "the number of boards that opens the box";
  player.Tap("BoxItem3");
  player.Play(0.6);
  player.Picture("eggs_frame_box");
  player.Tap("HelpButton");
  player.Play(2.5);
  player.Picture("eggs_frame_help");
}

// The prize of each board comes exactly once, with the last egg at the latest. After that come boxes, and coins for the
// hammers that are left.
TEST_F(EggMeadow, EachBoardPaysItsPrizeExactlyOnce) {
  eggs.OnPopped();
  Give(100);
  const auto levels = eggs.Levels();
  int32_t hammers = 100;
  EXPECT_TRUE(eggs.HasBundle());
  for (auto& level : levels) {
    EXPECT_TRUE(eggs.CanFinishLevel());
    for (int32_t egg = 0; eggs.Level() == level.Id; ++egg) {
      ASSERT_LT(egg, level.Size * level.Size);
      auto found = eggs.Smash(egg);
      ASSERT_TRUE(found);
      --hammers;
      EXPECT_EQ(found->isPrize, eggs.Level() > level.Id);
      EXPECT_EQ(found->item.cnt, found->isPrize ? level.RewardCnt : 15);
    }
  }
  EXPECT_EQ(eggs.Hammers(), hammers);
  EXPECT_FALSE(eggs.Smash(15)) << "no board is left";
  EXPECT_FALSE(eggs.HasBundle()) << "no hammers are sold when no egg is left";
  for (auto& stage : eggs.Stages()) {
    EXPECT_FALSE(eggs.ClaimStage(stage).empty());
    EXPECT_TRUE(eggs.ClaimStage(stage).empty());
  }
  EXPECT_FALSE(eggs.HasUselessHammers()) << "hammers aren't exchanged while the event runs";
  UIViewSystem::Instance()->Open("UISmashEggMain");
  player.Play(1);
  player.Picture("eggs_finished");
  EXPECT_TRUE(player.Sees("When the event ends, your hammers become coins."));
  player.LeaveWindows();
  Pass(97);
  ASSERT_FALSE(eggs.IsOpen());
  EXPECT_TRUE(eggs.HasUselessHammers());
  Pass(200);  // nothing can be claimed any more
  const int64_t coins = Currency::Get().Amount(201);
  UIViewSystem::Instance()->Open("UISmashEggPropConvert");
  player.Play(2);
  player.Tap("Root/ContinueButton");
  EXPECT_TRUE(eggs.Convert().empty());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 20 * hammers);
}

TEST_F(EggMeadow, DailyTasksCountWinsAndPayHammersOnce) {
  eggs.OnPopped();
  auto& three = eggs.Tasks()[1];
  EXPECT_FALSE(eggs.ClaimTask(three));
  for (int i = 0; i < 3; ++i) PlayLevel();
  PlayLevel({}, false);
  EXPECT_EQ(eggs.Progress(eggs.Tasks()[2]), 3);
  EXPECT_TRUE(eggs.ClaimTask(three));
  EXPECT_FALSE(eggs.ClaimTask(three));
  EXPECT_EQ(eggs.Hammers(), 2);
  Pass(80);
  UIViewSystem::Instance()->Open("UISmashEggTask");
  player.Play(1);
  player.Tap("Task1/ClaimButton");
  player.Play(1.5);
  EXPECT_FALSE(player.Sees("UISmashEggTask(Clone)"));
  EXPECT_FALSE(player.Sees("The event is over.")) << "the hammers can still be used";
}

TEST_F(EggMeadow, HasTasksEvenIfItBeginsDuringTheDay) {
  auto run = FromCalendar("smash_egg");
  const std::function<void()> hears[] = {[&] { ActivityModel::Instance().Take({run}); }, [&] { eggs.OnPopped(); },
                                         [] { PlayLevel(); }};
  for (auto& then : hears) {
    run.id += "-noon";
    run.start = ServerTime::Get().NowMs() + 1000;
    ActivityModel::Instance().Take({run});
    player.Play(2);
    then();
    EXPECT_TRUE(eggs.TaskWaits(eggs.Tasks()[0])) << "the task of visiting the game is complete";
  }
  EXPECT_EQ(eggs.Progress(eggs.Tasks()[1]), 1);
}

// Hammers that come after the end are lost, unless they were paid for.
TEST_F(EggMeadow, KeepsPaidHammersForTheNextRun) {
  eggs.OnPopped();
  Pass(97);
  Give(3);
  EXPECT_EQ(eggs.Hammers(), 0);
  Give(5, BiUtil::ItemChangeReason::Iap);
  EXPECT_EQ(eggs.Hammers(), 0);
  auto next = FromCalendar("smash_egg");
  next.id += "-next";
  ActivityModel::Instance().Take({next});
  player.Play(1.2);
  EXPECT_EQ(eggs.Hammers(), 5) << "paid hammers wait for the next run";
}

// Such a payment names only the row of the shop.
TEST_F(EggMeadow, ABundlePaidOnTheWebBringsAllItsItems) {
  auto run = FromCalendar("smash_egg");
  const std::string shop = "1801";
  run.tables.insert(run.tables.find(shop) + shop.size(), R"(,"RewardIds":[52],"RewardCounts":[7])");
  ++run.end;
  ActivityModel::Instance().Take({run});
  IAPSuccessEvent sale;
  sale.shop = GameConfigManager::Instance()->GetShopCfgById(1801).get();
  EventDispatcher::Instance().DispatchEventImmediately(sale);
  EXPECT_EQ(eggs.Hammers(), 7);
}

TEST_F(EggMeadow, ABoardBeginsAnewIfItsCorrectionLeavesNoEgg) {
  Give(2);
  ASSERT_TRUE(eggs.Smash(0));
  auto run = FromCalendar("smash_egg");
  run.tables.replace(run.tables.find(R"("Size":2)"), 8, R"("Size":1)");
  ++run.end;
  ActivityModel::Instance().Take({run});
  EXPECT_TRUE(eggs.Smash(0));
  EXPECT_EQ(eggs.Level(), 2);
}
