#include "liveops/offers/payment_controller.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/live_events_service.h"
#include "core/subjects.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "net/api_manager.h"
#include "net/messages.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/cpayment_api.pb.h"
#include "net/protocol/payment.pb.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/uploaded.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(PaymentController);

namespace {

class PaymentRewardPopup : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<PaymentRewardPopup> kAddress{"UICommon/UICommonRewardNoLimit"};
  static ViewParam Sample() { return UIGetRewardNoLimitView::Sample(); }
  UIViewLayer ViewLayer() const override { return UIViewLayer::BindReward; }
};
GAME_VIEW(PaymentRewardPopup);

auto& Delivered() { return GetStorage<StorageGlobal>().completePayment; }

// Adds up the counts of equal items. Items that last for a time stay separate, each with its own cell.
void Merge(std::vector<ItemData>& all, const ItemData& item) {
  auto row = GameConfigManager::Instance()->GetItem(item.id);
  auto known = std::ranges::find(all, item.id, &ItemData::id);
  if (known == all.end() || (row && row->Infinity))
    all.push_back(item);
  else
    known->cnt += item.cnt;
}

const bool paid = JoinLobby({.name = "Payments", .onReturnHome = [](const FsmParamDecoration&) {
                               PaymentController::Instance()->GetPaymentList();
                               return false;
                             }});
// Delivers purchases that the store or the game server had not finished when the game was last closed.
const bool late = JoinLobby({.name = "LatePayments", .onReturnHome = [](const FsmParamDecoration&) {
                               IAPController::Instance()->DeliverLate();
                               return false;
                             }});

}  // namespace

void PaymentController::Init() {
  APIManager::Instance().RegisterNotification<wire::POfficialPayCenterSuccess>(
      {this, [this](const wire::POfficialPayCenterSuccess&) { GetPaymentList(); }});
  EventManager::Instance().Subscribe(this, &PaymentController::OnLine);
}
// Asks again after every reconnect, because the notification is lost if the connection breaks while the player pays in
// the browser.
void PaymentController::OnLine(const SDKEvents::SocketIOConnected& line) {
  if (line.Owner == APIManager::Instance().NotificationLine()) GetPaymentList();
}
void PaymentController::GetPaymentList() { Fetch().Detach(); }
Task<> PaymentController::Fetch() {
  co_await LiveEvents::Get().Listed();
  const auto answer = co_await APIManager::Instance().Ask(wire::CGetTransaction());
  if (answer)
    OnList(*answer);
  else
    DebugUtil::Log("CGetTransaction failed, errNo: {0}, errMsg: {1}", ErrorName(answer.code), answer.text);
}

// Saves the items together with the mark that they were delivered.
void PaymentController::OnList(const wire::SGetTransaction& answer) {
  std::vector<ItemData> goods;
  for (auto& payment : answer.cpayment()) {
    if (!Delivered().ContainsKey(payment.payment_id()) && !done_.contains(payment.payment_id())) {
      int32_t id = 0;
      auto row = ParseNumber(payment.product_id(), id) ? GameConfigManager::Instance()->GetShopCfgById(id) : nullptr;
      if (!row) {  // a later version of the game may know this row
        DebugUtil::LogError("no shop row sells the product that was bought on the web: {0}", payment.product_id());
        continue;
      }
      const bool done = BookTogether([&] {
        Delivered().Set(payment.payment_id(), payment.product_id());
        for (auto& item : IAPController::Instance()->ClaimReward(*row, payment.payment_id(), payment.is_test()))
          Merge(goods, item);
      });
      if (!done) continue;  // not saved, so the server keeps the payment
    }
    done_.insert(payment.payment_id());
    SendFullfillPayment(payment.payment_id(), payment.product_id()).Detach();
  }
  if (goods.empty()) return;
  auto shown = std::make_shared<UIGetRewardParam>();
  shown->itemDatas = std::move(goods);
  UIViewSystem::Instance()->Open<PaymentRewardPopup>(shown);
}

// Confirms the payment only after the save with its items has been uploaded. Until then, the server can deliver it
// again if the device is lost.
Task<> PaymentController::SendFullfillPayment(std::string paymentId, std::string productId) {
  if (!co_await Uploaded()) co_return void(done_.erase(paymentId));
  wire::CFulfillPayment ask;
  ask.set_payment_id(paymentId);
  auto answer = co_await APIManager::Instance().Ask(ask);
  if (answer)
    DebugUtil::Log("[Payment] fulfill purchase success productId = {0} paymentId = {1}", productId, paymentId);
  else
    DebugUtil::Log("[Payment] fulfill purchase productId {0} failed with errno = {1} errmsg = {2}", productId,
                   ErrorName(answer.code), answer.text);
  wire::BiEventCommon::IapDetail detail;
  detail.set_iap_step(answer ? wire::BiEventCommon::IAP_STEP_FULFILL : wire::BiEventCommon::IAP_STEP_FAILURE);
  detail.set_product_id(productId);
  detail.set_payment_id(paymentId);
  detail.set_transaction_id("web");
  detail.set_data(answer ? "success" : answer.text);
  Analytics::Get().SendEvent(detail);
  if (answer) Delivered().Remove(paymentId);
}
