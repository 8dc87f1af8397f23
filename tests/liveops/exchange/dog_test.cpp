#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/exchange/dog/dog.h"
#include "liveops/framework/activity_model.h"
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

struct GoodDog : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 56; }}};
  ShibaInuController& dog = *ShibaInuController::Instance();
  GoodDog() { ActivityModel::Instance().Take({FromCalendar("shiba_inu")}); }

  void Win(int32_t bones, bool win = true) { PlayLevel({{717, bones}}, win); }
  void Give(int32_t bones) { CommonUtils::AddRewards(std::vector<ItemData>{{58, bones}}, {}); }
};

}  // namespace

TEST_F(GoodDog, RewardsAreBoughtWithBonesByTouch) {
  Win(9);
  Win(6, false);
  EXPECT_EQ(dog.GetIntegral(), 9) << "bones count even before the event is introduced";
  EXPECT_FALSE(dog.CanShow());
  EXPECT_TRUE(dog.PopsUp());
  EntryHost lobby{"ButtonShibaInu", "ButtonShibaInuGift"};
  EXPECT_TRUE(player.Sees("ButtonShibaInu/Badge")) << "the bones are enough for a reward";
  dog.OnPopped();
  EXPECT_FALSE(dog.PopsUp());
  player.Play(1.1);
  player.Picture("dog_lobby");
  player.Tap("ButtonShibaInu");
  player.Play(1.5);
  player.Picture("dog_main");
  player.Tap("UI_dog");
  player.Play(0.3);
  player.Picture("dog_happy");
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Reward1/Slot");
  player.Tap("Reward1/Slot");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 40) << "a double tap buys only once";
  EXPECT_EQ(dog.GetIntegral(), 3);
  player.Play(1);
  player.Tap("Reward2/Slot");
  player.Play(1);
  player.Picture("dog_missing");
  player.Tap("UIShibalnuPopup(Clone)/Root/CloseButton");
  player.Play(1);
  player.Tap("BoardGroup/BuyButton");
  player.Play(1);
  player.Picture("dog_pack");
}

TEST_F(GoodDog, ItsMainPrizeStaysOpenAfterATap) {
  dog.OnPopped();
  EntryHost lobby{"ButtonShibaInu"};
  player.Tap("ButtonShibaInu");
  player.Play(0.6);
  player.Tap("DamoButton");
  for (bool shown : {true, true, true, false}) {  // the bubble also comes by itself, but not so soon
    player.Play(1.5);
    EXPECT_EQ(player.Sees("BubbleGroup"), shown);
  }
}

TEST_F(GoodDog, TheLastRewardBringsTheMainPrize) {
  dog.OnPopped();
  Give(215);
  EntryHost lobby{"ButtonShibaInu"};
  player.Tap("ButtonShibaInu");
  player.Play(1);
  const int64_t coins = Currency::Get().Amount(201);
  for (int32_t id = 1; id <= 8; ++id) {
    player.Play(0.5);
    EXPECT_EQ(dog.IsExchangeAll(), false);
    player.Tap("Reward" + std::to_string(id) + "/Slot");
  }
  EXPECT_EQ(dog.GetIntegral(), 0);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 40 + 250 + 750);
  for (int i = 0; i < 20; ++i) {
    player.Play(0.1);
    EXPECT_LE(ShownAmount(ResourceId::Coin), coins + 40 + 250) << "the prize counts once its box has been opened";
  }
  EXPECT_TRUE(player.Sees("Reward8/Slot")) << "the list stays until the prize has been shown";
  player.Picture("dog_prize");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  EXPECT_FALSE(player.Sees("Reward8/Slot"));
  player.Picture("dog_endless");
  Give(45);
  EXPECT_EQ(dog.CanExchangeCnt(), 2);
  auto endless = dog.GetUnlimitExchangeCfg();
  EXPECT_FALSE(dog.DoExchange(*endless).empty());
  EXPECT_FALSE(dog.DoExchange(*endless).empty());
  EXPECT_TRUE(dog.DoExchange(*endless).empty());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 40 + 250 + 750 + 100);
}

TEST_F(GoodDog, ShowsTheMainPrizeEvenIfNothingElseIsLeftToDo) {
  dog.OnPopped();
  Give(215);
  auto run = FromCalendar("shiba_inu");
  run.end = ServerTime::Get().NowMs() - 1;
  run.rewardEnd = run.end + 3599'000;
  ActivityModel::Instance().Take({run});
  UIViewSystem::Instance()->Open("UIShibalnuMain");
  player.Play(1);
  for (int32_t id = 1; id <= 8; ++id) player.Tap("Reward" + std::to_string(id) + "/Slot");
  EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent());  // the window checks if it is of use
  player.Play(1.5);
  EXPECT_TRUE(player.Sees("ClaimButton"));
}

TEST_F(GoodDog, HasRoomForALongerList) {
  auto run = FromCalendar("shiba_inu");
  for (int32_t id = 10; id <= 13; ++id)
    run.tables.insert(run.tables.find(R"({"Id":9,)"),
                      R"({"Id":)" + std::to_string(id) + R"(,"ItemId":1,"ItemCount":5,"Integral":6},)");
  ++run.end;
  ActivityModel::Instance().Take({run});
  dog.OnPopped();
  Give(6);
  EntryHost lobby{"ButtonShibaInu"};
  player.Tap("ButtonShibaInu");
  player.Play(1);
  player.Picture("dog_long_list");
  player.Tap("Reward13/Slot");
  player.Tap("Reward10/Slot");
  EXPECT_EQ(dog.GetIntegral(), 0) << "the pack must not cover the last rewards";
}

TEST_F(GoodDog, StaysOpenWhenTheTablesDropItsEndlessReward) {
  auto run = FromCalendar("shiba_inu");
  EntryHost lobby{"ButtonShibaInu"};
  dog.OnPopped();
  player.Play(1.1);
  player.Tap("ButtonShibaInu");
  player.Play(1);
  const std::string endless = "\"IsUnlimit\":true";
  run.tables.replace(run.tables.find(endless), endless.size(), "\"IsUnlimit\":false");
  ++run.end;
  ActivityModel::Instance().Take({run});
  player.Play(0.1);
  EXPECT_FALSE(dog.GetUnlimitExchangeCfg());
  EXPECT_TRUE(player.Sees("UIShibalnuMain(Clone)"));
}

TEST_F(GoodDog, PopsUpOnlyWhenThereIsSomethingNew) {
  const auto opens = [&] {
    Pops("ShibaInu");
    player.Play(1);
    const bool shown = player.Sees("UIShibalnuMain(Clone)");
    player.LeaveWindows();
    return shown;
  };
  EXPECT_FALSE(opens()) << "the introduction comes first";
  EXPECT_FALSE(opens());
  Give(6);
  EXPECT_TRUE(opens());
  Give(10);
  EXPECT_FALSE(opens()) << "the window pops up only once a day";
  dog.OnNewDay();
  EXPECT_TRUE(opens());
  EXPECT_FALSE(opens()) << "nothing has changed since the last time";
}

TEST_F(GoodDog, SellsNothingInItsLastHour) {
  dog.OnPopped();
  EntryHost lobby{"ButtonShibaInuGift"};
  player.Play(1.1);
  player.Tap("ButtonShibaInuGift");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIShibalnuGift(Clone)"));
  EXPECT_EQ(player.Text("ButtonShibaInuGift/Time"), player.Text("UIShibalnuGift(Clone)/Root/Countdown"));
  auto run = FromCalendar("shiba_inu");
  run.rewardEnd = ServerTime::Get().NowMs() + 3599'000;
  run.end = std::min(run.end, run.rewardEnd);
  ActivityModel::Instance().Take({run});
  player.Play(2);
  EXPECT_FALSE(player.Sees("UIShibalnuGift(Clone)"));
}

TEST_F(GoodDog, SellsItsPackOnceInEachRun) {
  dog.OnPopped();
  auto buy = [&](const std::string& run) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(dog.PackShopId()).get();
    sale.run = run;
    EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  };
  ASSERT_TRUE(dog.OffersPack());
  buy("the one before");
  EXPECT_TRUE(dog.OffersPack()) << "a late payment belongs to the earlier run";
  buy(dog.Run().id);
  EXPECT_FALSE(dog.OffersPack());
}
