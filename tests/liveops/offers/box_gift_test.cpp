#include "liveops/offers/box_gift/box_gift.h"

#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/lobby_checks.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "liveops/framework/activity_model.h"
#include "sdk/sdk.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"

using namespace engine;

namespace {

struct BoxGift : testing::Test {
  PaymentServer server;
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 14; }, .answers = server.Answers()}};
  CrazyBoxGiftController& gift = *CrazyBoxGiftController::Instance();
  void SetUp() override {
    SDK::GetInstance().words["store"] = "sell";
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    ActivityModel::Instance().Take({FromCalendar("crazy_box_gift")});
    player.Play(1);
  }
  void TearDown() override { SDK::GetInstance().words.clear(); }
  static bool Pops() { return FindLobbyCheck("CheckCrazyBoxGiftPop")({}); }
};

}  // namespace

TEST_F(BoxGift, IsBoughtOnceByTouch) {
  EntryHost lobby{"ButtonCrazyBoxGift"};
  const int64_t coins = Currency::Get().Amount(201);
  player.Play(1.1);
  player.Picture("box_gift_entry");
  player.Tap("ButtonCrazyBoxGift");
  player.Play(1);
  player.Tap("Root/Icon");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("The machine gives a surprise for each task you do!"));
  player.Picture("box_gift");
  player.Tap("Root/Icon");
  player.Tap("Root/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return !gift.IsOpen(); }));
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1000) << "it is his before any window shows it";
  player.Play(0.5);
  player.Picture("box_gift_bought");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }));
  player.Play(1);
  player.Picture("box_gift_reward");
  player.Tap("Root/ContinueButton");
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("Root/ContinueButton"));
  EXPECT_FALSE(player.Sees("ButtonCrazyBoxGift"));
  EXPECT_FALSE(Pops());

  auto next = FromCalendar("crazy_box_gift");
  next.id = "crazy_box_gift-2";
  ActivityModel::Instance().Take({next});
  EXPECT_TRUE(Pops()) << "the next one can be bought again";
}

TEST_F(BoxGift, IsSoldInTheWebStoreToo) {
  IAPController::Instance()->ClaimReward(*gift.GetCurrentShopConfig());
  EXPECT_FALSE(gift.IsOpen());
}

TEST_F(BoxGift, ShowsItselfOnceADay) {
  GetStorage<StorageTMatch>().mainLevel = 13;
  EXPECT_FALSE(Pops());
  GetStorage<StorageTMatch>().mainLevel = 14;
  EXPECT_TRUE(Pops());
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops());
  gift.OnNewDay();
  EXPECT_FALSE(Pops()) << "from the second day on only after a won level";
}
