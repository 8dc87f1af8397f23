#include "tests/economy/game_of_purchases.h"

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "economy/purchase/iap_controller.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/payment.pb.h"
#include "storage/currency.h"
#include "storage/storage_manager.h"

using namespace engine;

std::vector<ServerAnswer> PaymentServer::Answers(std::function<void()> step) {
  auto fill = [](wire::Payment& to, const std::string& id, const Known& payment) {
    to.set_payment_id(id);
    to.set_product_id(payment.product);
    to.set_transaction_id(payment.transaction);
    to.set_status(wire::Payment::PaymentStatus(payment.status));
  };
  // The game may end before a request arrives, or before its answer does.
  auto around = [step]<class Req, class Resp>(std::function<int(const Req&, Resp&)> handle) {
    return ::Answers<Req, Resp>([=](const Req& ask, Resp& answer) {
      step();
      int error = handle(ask, answer);
      step();
      return error;
    });
  };
  return {
      around(std::function([=, this](const wire::CPreparePayment& ask, wire::SPreparePayment& answer) {
        std::string id = "pay" + std::to_string(payments.size());
        fill(*answer.mutable_payment(), id, payments[id] = {ask.product_id()});
        return 0;
      })),
      around(std::function([=, this](const wire::CVerifyPayment& ask, wire::SVerifyPayment& answer) {
        if (down > 0) return --down, int(wire::NETWORK_ERROR);
        auto known = payments.find(ask.payment_id());
        if (known == payments.end()) return int(wire::PAYMENT_NOT_EXISTS_ERROR);
        if (known->second.status == kFulfilled) return int(wire::PAYMENT_ALREADY_FULFILLED_ERROR);
        for (auto& [id, other] : payments)
          if (id != ask.payment_id() && other.transaction == ask.transaction_id() && other.status == kFulfilled)
            return int(wire::PAYMENT_ALREADY_FULFILLED_ERROR);
        known->second.transaction = ask.transaction_id();
        known->second.status = kVerified;
        fill(*answer.mutable_payment(), known->first, known->second);
        return 0;
      })),
      around(std::function([=, this](const wire::CFulfillPayment& ask, wire::SFulfillPayment&) {
        auto known = payments.find(ask.payment_id());
        if (known == payments.end()) return int(wire::PAYMENT_NOT_EXISTS_ERROR);
        known->second.status = kFulfilled;
        return 0;
      })),
      around(std::function([=, this](const wire::CListUnfulfilledPayments&, wire::SListUnfulfilledPayments& answer) {
        for (auto& [id, payment] : payments)
          if (payment.status != kFulfilled) fill(*answer.add_payments(), id, payment);
        return 0;
      })),
      ::Answers<wire::CCheckSubPayments, wire::SCheckSubPayments>([this](auto& ask, auto& answer) {
        if (down > 0) return --down, int(wire::NETWORK_ERROR);
        auto& owned = *answer.add_subscriptions();
        owned.set_product_id(ask.product_id());
        owned.set_remaining_time(1);
        return 0;
      })};
}

GameOfPurchases::GameOfPurchases(PaymentServer& server, std::string preferences, std::function<void()> step,
                                 bool eventsKnown)
    : player({.answers = server.Answers(step), .eventsKnown = eventsKnown, .preferences = std::move(preferences)}),
      step_(std::move(step)) {
  EventDispatcher::Instance().Listen(this, &GameOfPurchases::OnSale);
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  player.Play(1);
}
GameOfPurchases::~GameOfPurchases() = default;

int64_t GameOfPurchases::Amount(int32_t resource) const {
  auto count = GetStorage<StorageCurrency>().userResourceDic.Get(resource);
  return count ? count->GetValue() : 0;
}
void GameOfPurchases::Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) {
  int64_t before = Amount(resource);
  GetStorage<StorageCurrency>().userResourceDic.GetOrAdd(resource)->SetValue(int32_t(before + amount));
}

void GameOfPurchases::Buy() {
  IAPController::Instance()->Purchase({.shopId = kRow, .goods = {{1, kExtra}}, .run = "summer"});
}
int GameOfPurchases::Bought() const { return IAPController::Instance()->model->GetPurchasedTimes(kRow); }
void GameOfPurchases::OnSale(const IAPSuccessEvent& sale) {
  ++events;
  run = sale.run;
  step_();
}
