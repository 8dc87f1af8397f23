#pragma once
#include <gtest/gtest.h>

#include <string>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "liveops/framework/activity_model.h"
#include "liveops/offers/pack_view.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"

// A player with a store that sells, a month after the installation.
//   struct PiggyBank : Buyer {};
//   TEST_F(PiggyBank, …) { Start("piggy_bank"); player.Tap(…); Buys({401}); }
struct Buyer : testing::Test {
  static constexpr uint64_t kDay = 86'400'000;
  explicit Buyer(int32_t level = 70)
      : player{{.save =
                    [level] {
                      GetStorage<StorageTMatch>().mainLevel = level;
                      GetStorage<StorageCommon>().installedAt = ServerTime::Get().NowMs() - 30 * kDay;
                    },
                .answers = server.Answers()}} {}
  void SetUp() override {
    SDK::GetInstance().words["store"] = "sell";
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    ActivityModel::Instance().Take({});
    player.Play(1);
  }
  void TearDown() override { SDK::GetInstance().words.clear(); }

  // Starts an event of the calendar. Start("piggy_bank", 2) starts another run of it.
  static void Start(const std::string& name, int run = 1) {
    auto event = FromCalendar(name);
    event.id = name + "-" + std::to_string(run);
    ActivityModel::Instance().Take({event});
  }
  static int64_t Coins() { return Currency::Get().Amount(201); }
  // Buys without a window, as if that had been closed while the store took its time. A notice then tells what has come.
  void Buys(const Pack& pack) {
    auto& book = *IAPController::Instance()->model;
    const int before = book.GetPurchasedTimes(pack.shopId);
    IAPController::Instance()->Purchase({.shopId = pack.shopId, .goods = pack.goods, .run = pack.run});
    EXPECT_TRUE(player.Waits([&] { return book.GetPurchasedTimes(pack.shopId) > before; }));
    EXPECT_TRUE(player.Waits([&] { return player.Sees("OKButton"); }));
    player.Play(0.5);
    player.Tap("OKButton");
    player.Play(1);
  }
  // Collects what a window shows after a purchase in it.
  void Collects() {
    EXPECT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
    player.Play(1);
    player.Tap("ContinueButton");
    player.Play(2);
  }

  PaymentServer server;
  Player player;
};
