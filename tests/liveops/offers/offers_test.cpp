#include <gtest/gtest.h>

#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/subjects.h"
#include "economy/currency_model.h"
#include "economy/purchase/iap_controller.h"
#include "liveops/framework/activity_model.h"
#include "liveops/offers/payment_controller.h"
#include "net/api_manager.h"
#include "net/protocol/cpayment_api.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/payment.pb.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"

using namespace engine;

namespace {

void Hear(std::string_view event) { EventDispatcher::Instance().DispatchEventImmediately(event); }

}  // namespace

TEST(Offers, FirstPurchasePackIsOfferedUntilItIsBought) {
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 7; },
                 .tables = {{"Configs/GameSystem/tmicebreak",
                             R"([{"Id": 1, "UnlockLv": 8, "CD": 7200, "ShopId": 1000, "MaxPop": 2}])"}}});
  const char* check = "IceBreak";
  EXPECT_FALSE(Pops(check));
  GetStorage<StorageTMatch>().mainLevel = 8;
  EXPECT_TRUE(Pops(check));
  player.Play(1);
  player.Picture("ice_break");
  EXPECT_TRUE(player.Tap("CloseButton"));
  player.Play(1);
  EXPECT_FALSE(Pops(check)) << "the offer pauses after being closed";
  GetStorage<StorageGlobal>().newIceBreak.nextPopTime = 0;
  IAPController::Instance()->model->AddPurchasedTimes(IAPModel::ICEBREAK_SHOPID);
  EXPECT_FALSE(Pops(check)) << "the pack is already bought";
}

TEST(Offers, TheDailyPackPopsUpOnceAndAfterStreaks) {
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 30; }});
  auto& record = GetStorage<StorageGlobal>().startPack;
  auto pops = [&] {
    record.nextPopTime = 0;
    const bool popped = Pops("StartGift");
    player.Play(1);
    if (popped) player.Picture("start_pack");
    if (popped) EXPECT_TRUE(player.Tap("CloseButton"));
    player.Play(1);
    return popped;
  };
  EXPECT_TRUE(pops());
  EXPECT_FALSE(pops());
  for (int i = 0; i < 4; ++i) {
    EXPECT_FALSE(pops());
    Hear(EventName::TMATCH_GAME_START);
    EXPECT_EQ(record.winstreakCnt, 0) << "a level that is never finished is lost";
    Hear(EventName::TMATCH_GAME_WIN);
  }
  EXPECT_EQ(record.winstreakCnt, 4);
  EXPECT_TRUE(pops());
  for (int i = 0; i < 3; ++i) Hear(EventName::TMATCH_GAME_START);
  EXPECT_EQ(record.lossCnt, 3);
  EXPECT_TRUE(pops());
  EXPECT_FALSE(pops()) << "the pack pops up only three times a day";
}

TEST(WebPayments, AreDeliveredOnceHoweverOftenTheyAreListed) {
  std::string confirmed;
  bool down = true;
  Player player({.answers = {Answers<wire::CGetTransaction, wire::SGetTransaction>([](auto&, auto& answer) {
                               for (auto [id, row] : {std::pair{"a", "1"}, {"b", "1"}, {"c", "no row"}}) {
                                 auto* payment = answer.add_cpayment();
                                 payment->set_payment_id(id);
                                 payment->set_product_id(row);
                               }
                               return 0;
                             }),
                             Answers<wire::CFulfillPayment, wire::SFulfillPayment>([&](auto& ask, auto&) {
                               confirmed += ask.payment_id();
                               return down ? int(wire::NETWORK_ERROR) : 0;
                             })},
                 .eventsKnown = false});
  SavesServer saves;
  auto& purse = *CurrencyModel::Instance();
  const int32_t coins = purse.GetRes(ResourceId::Coin);
  auto& delivered = GetStorage<StorageGlobal>().completePayment;
  PaymentController::Instance()->GetPaymentList();
  player.Play(1);
  EXPECT_EQ(purse.GetRes(ResourceId::Coin), coins) << "the payment may be for an event that isn't listed yet";
  ActivityModel::Instance().Take({});
  player.Play(1);
  player.Picture("web_payment");
  EXPECT_EQ(purse.GetRes(ResourceId::Coin), coins + 2000);
  EXPECT_EQ(delivered.Count(), 2u);
  down = false;
  // The connection is back, but what was sent during the break isn't repeated.
  EventManager::Instance().Trigger(SDKEvents::SocketIOConnected{APIManager::Instance().NotificationLine()});
  player.Play(1);
  EXPECT_EQ(purse.GetRes(ResourceId::Coin), coins + 2000);
  EXPECT_EQ(confirmed, "abab");
  EXPECT_EQ(delivered.Count(), 0u);
  EXPECT_EQ(IAPController::Instance()->model->GetPurchasedTimes(1), 2);
  PaymentController::Instance()->GetPaymentList();  // this list may be older than the confirmations
  player.Play(1);
  EXPECT_EQ(purse.GetRes(ResourceId::Coin), coins + 2000);
}
