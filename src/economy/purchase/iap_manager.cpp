#include "economy/purchase/iap_manager.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/events/economy.h"
#include "core/services/analytics_service.h"
#include "core/subjects.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "core/utils.h"
#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/completion.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/payment.pb.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/uploaded.h"

using namespace engine;
using BiUtil::IapStep;

namespace {

constexpr const char* UNFULFILLED_PAYMENTS_KEY = "unfulfilled_payments";
constexpr int32_t kVerifyTries = 4;
constexpr double kInitAgain = 5000, kRemind = 60000, kSettle = 5000;  // ms
// How long a purchase waits for a parent, because stores don't report a refusal. And how long it is remembered if the
// store gives no answer, because the store may still report the sale.
constexpr int64_t kConsent = kDayMs, kSilent = 30 * kDayMs;

template <class Resp>
struct Answer {
  int32_t error = wire::UNKNOWN_ERROR;
  std::string text;
  Resp message;
};
template <class Resp, class Req>
Completion<Answer<Resp>> Ask(IAPManager* owner, const Req& request) {
  Completion<Answer<Resp>> answer;
  APIManager::Instance().Send<Req, Resp>(
      request, {owner, [answer](const Resp& message) { answer.Set({wire::SUCCESS, "success", message}); }},
      {owner, [answer](wire::ErrorCode code, const std::string& text, const Resp*) { answer.Set({code, text, {}}); }});
  return answer;
}

// Doesn't include the receipt, because unsent statistics are stored on the device unencrypted.
void ReportStep(IapStep step, const UnfulfilledPayment& payment, const std::string& data = "") {
  wire::BiEventCommon::IapDetail detail;
  detail.set_iap_step(wire::BiEventCommon::IapStep(step));
  detail.set_product_id(payment.ProductId);
  detail.set_payment_id(payment.PaymentId);
  detail.set_transaction_id(payment.TransactionId);
  detail.set_data(data);
  Analytics::Get().SendEvent(detail);
}

// Payment id -> product, for delivered payments that are still to be confirmed. Sales on the web use the same map, with
// the number of the shop row as the product.
auto& Delivered() { return GetStorage<StorageGlobal>().completePayment; }
uint64_t Me() { return GetStorage<StorageCommon>().playerId; }
// Returns true if the goods went to another player of this device. They must not be delivered again, although this
// player's save doesn't list the payment.
bool IsOfOther(const UnfulfilledPayment& payment) { return payment.Player && payment.Player != Me(); }
bool IsDelivered(const UnfulfilledPayment& payment) {
  return Delivered().ContainsKey(payment.PaymentId) || IsOfOther(payment);
}
bool IsOfWeb(const std::string& product) {
  int64_t row;
  return ParseNumber(product, row);
}

}  // namespace

IAPManager::IAPManager(Ref<Store> store, Deliver deliver) : store_(std::move(store)), deliver_(std::move(deliver)) {
  JsonReader in(Utils::ReadFromLocal(UNFULFILLED_PAYMENTS_KEY, "[]"));
  payments_ = ReadRows<UnfulfilledPayment>(in);
  if (!in.Error().empty()) LogFault("pending payments can't be read: " + in.Error());
  if (store_) store_->paid = {this, &IAPManager::OnPaid};
  Remind().Detach();
}
void IAPManager::Keep() {
  JsonWriter out;
  out.BeginArray();
  for (auto& payment : payments_) WriteFields(&payment, FieldsOf<UnfulfilledPayment>(), out);
  out.EndArray();
  Utils::SaveToLocal(UNFULFILLED_PAYMENTS_KEY, out.Text());
}
UnfulfilledPayment* IAPManager::Find(std::string UnfulfilledPayment::* member, std::string_view value) {
  auto found = std::ranges::find(payments_, value, member);
  return found == payments_.end() ? nullptr : &*found;
}
void IAPManager::Remove(const std::string& transaction) {
  std::erase_if(payments_, [&](auto& payment) { return payment.TransactionId == transaction; });
  Keep();
}
const IAPManager::Product* IAPManager::Known(std::string Product::* member, std::string_view value) const {
  auto found = std::ranges::find(known_, value, member);
  return found == known_.end() ? nullptr : &*found;
}
std::string IAPManager::StoreId(std::string_view id) const {
  auto* product = Known(&Product::id, id);
  return product ? product->storeId : std::string(id);
}

// --- the store's products

void IAPManager::Init(std::vector<Product> products) {
  bool first = known_.empty();
  known_ = std::move(products);
  if (first && store_) TryInit().Detach();
}
Task<> IAPManager::TryInit() {
  for (;;) {
    std::vector<StoreListing> listed;
    for (auto& product : known_)
      if (uint32_t(product.kind) <= uint32_t(StoreProductKind::Subscription))
        listed.push_back({product.storeId, product.kind});
      else  // still delivered to players who have paid for it before
        LogFault(Format("{0} isn't sold, because its PurchaseType is {1}", product.id, int32_t(product.kind)));
    ReportStep(IapStep::Initialize, {},
               Format("consumableProductIdsCount = {0} nonconsumableProductIdsCount = {1}",
                      std::ranges::count(listed, StoreProductKind::Consumable, &StoreListing::kind),
                      std::ranges::count(listed, StoreProductKind::NonConsumable, &StoreListing::kind)));
    if (co_await store_->Open(std::move(listed))) break;
    ReportStep(IapStep::InitializeFailure, {}, store_ ? store_->Fault() : "");
    co_await Milliseconds(kInitAgain);
    co_await Until{[] { return Platform::Get().reach != Reach::None; }};
  }
  products_ = store_->Products();
  ReportStep(IapStep::InitializeSuccess, {});
  opened_.Set(true);
  EventManager::Instance().Trigger(SDKEvents::IAPInitialized{});
}
const StoreProduct* IAPManager::GetProduct(std::string_view id) const {
  if (products_.empty()) return nullptr;
  auto* known = Known(&Product::id, id);
  auto found = std::ranges::find(products_, known ? std::string_view(known->storeId) : id, &StoreProduct::id);
  return found == products_.end() ? nullptr : &*found;
}
bool IAPManager::HasOwnedProduct(std::string_view id) const {
  auto* product = GetProduct(id);
  return product && product->owned;
}

// --- payments

bool IAPManager::IsProductAlreadyOwned(std::string_view id) const {
  return std::ranges::any_of(
      payments_, [&](auto& payment) { return payment.ProductId == id && payment.IsPaid() && !IsDelivered(payment); });
}
bool IAPManager::AwaitsConsent(std::string_view id) const {
  const int64_t now = Platform::Get().NowMs();
  return std::ranges::any_of(payments_, [&](auto& payment) {
    return payment.ProductId == id && payment.Pending && std::abs(now - payment.PendingSince) < kConsent;
  });
}
Guard IAPManager::Reserve(const std::string& id) {
  busy_.insert(id);
  return Guard([self = Ref(this), id] {
    if (self) self->busy_.erase(id);
  });
}

Task<std::string> IAPManager::Prepare(std::string id) {
  wire::CPreparePayment ask;
  ask.set_product_id(StoreId(id));
  auto answer = co_await Ask<wire::SPreparePayment>(this, ask);
  std::string payment = answer.message.payment().payment_id();
  ReportStep(IapStep::Prepare, {payment, id}, answer.text);
  co_return payment;
}

Task<IAPManager::End> IAPManager::PurchaseProduct(std::string id, std::vector<ItemData> goods, std::string run) {
  ReportStep(IapStep::Start, {"", id});
  if (!IsInitialized()) co_return StoreFailureReason::PurchasingUnavailable;
  const bool paid = IsProductAlreadyOwned(id);
  while (busy_.contains(id)) co_await NextFrame();                 // an earlier purchase is being delivered
  if (paid && !IsProductAlreadyOwned(id)) co_return std::nullopt;  // it has come: don't ask for another payment
  Guard busy = Reserve(id);
  for (auto& payment : payments_)
    if (payment.ProductId == id && payment.IsPaid() && !IsDelivered(payment))
      co_return co_await Complete(payment.TransactionId, SaleRoad::Live);
  // Wait a moment for earlier payments to be confirmed, because stores don't sell a product again before that.
  auto unsettled = [&] {
    return std::ranges::any_of(payments_, [&](auto& it) { return it.ProductId == id && it.IsPaid(); });
  };
  for (const double until = Time().realNow + kSettle / 1000; unsettled() && Time().realNow < until;)
    co_await NextFrame();
  auto* product = GetProduct(id);
  if (!product || !product->available) co_return StoreFailureReason::ProductUnavailable;

  std::string prepared = co_await Prepare(id);
  if (prepared.empty()) co_return StoreFailureReason::ProductUnavailable;
  const int64_t now = Platform::Get().NowMs();
  std::erase_if(payments_, [&](auto& old) {
    return old.ProductId == id && !old.IsPaid() && !old.Pending && std::abs(now - old.Begun) > kSilent;
  });
  auto& begun = payments_.emplace_back(UnfulfilledPayment{prepared, id});
  begun.Begun = now;
  for (auto& item : goods) begun.GoodsId.push_back(item.id), begun.GoodsCnt.push_back(item.cnt);
  begun.Run = run;
  Keep();

  ReportStep(IapStep::Initiate, begun);
  buying_ = prepared;
  End refused = co_await store_->Buy(StoreId(id), prepared);
  buying_.clear();
  auto* payment = Find(&UnfulfilledPayment::PaymentId, prepared);
  if (payment && payment->IsPaid()) co_return co_await Complete(payment->TransactionId, SaleRoad::Live);
  auto reason = refused.value_or(StoreFailureReason::Unknown);
  const bool unknown = reason == StoreFailureReason::Unknown && store_;
  ReportStep(IapStep::Failure, {prepared, id}, std::string(EnumName(reason)) + (unknown ? " " + store_->Fault() : ""));
  if (payment && reason == StoreFailureReason::ExistingPurchasePending)
    payment->Pending = true, payment->PendingSince = Platform::Get().NowMs();
  else if (payment && reason != StoreFailureReason::Unknown)
    payment->Begun = 0;
  Keep();
  co_return reason;
}

// The store also reports sales that nobody is waiting for, such as earlier ones and those of other devices.
void IAPManager::OnPaid(const StoreSale& sale) {
  auto* product = Known(&Product::storeId, sale.product);
  if (Find(&UnfulfilledPayment::TransactionId, sale.transactionId)) return;
  std::string id = product ? product->id : sale.product;
  auto unpaid = [&](auto& payment) { return payment.ProductId == id && !payment.IsPaid(); };
  auto* payment = buying_.empty() ? nullptr : Find(&UnfulfilledPayment::PaymentId, buying_);
  if (!payment || !unpaid(*payment)) {
    // Nobody is buying this now. Either a parent has agreed to a pending purchase, or the store reports one that it had
    // given no answer to: take the latest.
    auto known = std::ranges::max_element(payments_, {},
                                          [&](auto& one) { return std::tuple(unpaid(one), one.Pending, one.Begun); });
    const bool found = known != payments_.end() && unpaid(*known);
    payment = found ? &*known : &payments_.emplace_back(UnfulfilledPayment{"", id});
  }
  payment->TransactionId = sale.transactionId;
  payment->Receipt = sale.receipt;
  payment->Pending = false;
  Keep();
  ReportStep(IapStep::Callback, *payment);
  if (buying_.empty() || payment->PaymentId != buying_)  // nobody waits for it, for example after a parent has agreed
    EventManager::Instance().Trigger(SDKEvents::UnfulfilledPaymentPending{id});
}

// Finds the server's payment for a sale that has no valid payment id: one that the server knows, or else a new one.
// Returns an empty id if the server doesn't answer.
Task<std::string> IAPManager::FindPaymentId(std::string transaction) {
  auto answer = co_await Ask<wire::SListUnfulfilledPayments>(this, wire::CListUnfulfilledPayments());
  auto* payment = Find(&UnfulfilledPayment::TransactionId, transaction);
  if (!payment || answer.error) co_return "";
  for (auto& known : answer.message.payments())
    if (known.transaction_id() == transaction) co_return known.payment_id();
  for (auto& known : answer.message.payments())
    if (known.transaction_id().empty() && known.product_id() == StoreId(payment->ProductId) &&
        !Find(&UnfulfilledPayment::PaymentId, known.payment_id()))
      co_return known.payment_id();
  co_return co_await Prepare(payment->ProductId);
}

Task<IAPManager::End> IAPManager::Verify(UnfulfilledPayment payment) {
  End reason = StoreFailureReason::Unknown;
  bool renewed = false;
  for (int32_t tries = 0; tries < kVerifyTries; ++tries) {
    wire::CVerifyPayment ask;
    ask.set_payment_id(payment.PaymentId);
    ask.set_transaction_id(payment.TransactionId);
    ask.set_receipt(payment.Receipt);
    if (auto* product = GetProduct(payment.ProductId)) {
      ask.set_iso_currency_code(product->currency);
      ask.set_localized_price(Format("{0}", product->price));
    }
    auto answer = co_await Ask<wire::SVerifyPayment>(this, ask);
    ReportStep(IapStep::Verify, payment, answer.message.payment().is_duplicate() ? "duplicate" : answer.text);
    switch (answer.error) {
      case wire::SUCCESS:
        if (auto* kept = Find(&UnfulfilledPayment::TransactionId, payment.TransactionId)) {
          ParseNumber(answer.message.payment().price_u_s(), kept->Dollars);
          kept->IsTest = answer.message.payment().is_test();
          kept->VerifiedId = answer.message.payment().transaction_id();
        }
        co_return std::nullopt;
      case wire::PAYMENT_NOT_EXISTS_ERROR:  // begun by another player on this device
        if (std::exchange(renewed, true)) co_return StoreFailureReason::PaymentDeclined;
        payment.PaymentId = co_await FindPaymentId(payment.TransactionId);
        if (payment.PaymentId.empty()) co_return reason;
        if (auto* kept = Find(&UnfulfilledPayment::TransactionId, payment.TransactionId)) {
          kept->PaymentId = payment.PaymentId;
          Keep();
        }
        break;
      case wire::PAYMENT_ALREADY_FULFILLED_ERROR:
      case wire::PAYMENT_VERIFY_ERROR:
        co_return StoreFailureReason::PaymentDeclined;
      case wire::PAYMENT_VERIFY_PURCHASE_CANCELED:
        co_return StoreFailureReason::UserCancelled;
      case wire::PAYMENT_VERIFY_PURCHASE_PENDING:
        reason = StoreFailureReason::ExistingPurchasePending;
    }
  }
  co_return reason;
}

// Looks the payment up again after each wait, because pointers into the list are only valid until then.
Task<IAPManager::End> IAPManager::Complete(std::string transaction, SaleRoad road) {
  auto find = [&] { return Find(&UnfulfilledPayment::TransactionId, transaction); };
  if (!find()) co_return StoreFailureReason::Unknown;
  if (find()->PaymentId.empty()) {
    std::string id = co_await FindPaymentId(transaction);
    if (!find() || id.empty()) co_return StoreFailureReason::Unknown;
    find()->PaymentId = id;
    Keep();
  }
  bool saved;
  if (Delivered().ContainsKey(find()->PaymentId)) {
    saved = StorageManager::Instance().SaveToLocal();
  } else {
    End refused = co_await Verify(*find());
    if (!find()) co_return StoreFailureReason::Unknown;
    if (refused == StoreFailureReason::PaymentDeclined || refused == StoreFailureReason::UserCancelled)
      Settle(*find()).Detach();  // refused for good: nothing to deliver
    if (refused) co_return refused;
    saved = false;
    Preferences::Get().InTransaction([&] {
      find()->Player = Me();
      Keep();
      saved = deliver_(*find(), road);
    });
  }
  if (saved) Settle(*find()).Detach();
  co_return std::nullopt;
}

// Confirms the payment to the store and to the server, then removes it from the device.
Task<> IAPManager::Settle(UnfulfilledPayment payment) {
  if (busy_.contains(payment.PaymentId)) co_return;
  Guard busy = Reserve(payment.PaymentId);
  if (Delivered().ContainsKey(payment.PaymentId) && !co_await Uploaded()) co_return;
  if (payment.IsPaid()) store_->Finish({StoreId(payment.ProductId), payment.TransactionId, payment.Receipt});
  wire::CFulfillPayment ask;
  ask.set_payment_id(payment.PaymentId);
  auto answer = co_await Ask<wire::SFulfillPayment>(this, ask);
  ReportStep(IapStep::Fulfill, payment, answer.text);
  bool done = answer.error == wire::SUCCESS || answer.error == wire::PAYMENT_NOT_EXISTS_ERROR ||
              answer.error == wire::PAYMENT_ALREADY_FULFILLED_ERROR;
  if (!done && Delivered().ContainsKey(payment.PaymentId)) co_return;  // tried again later
  if (payment.IsPaid()) Remove(payment.TransactionId);
  Delivered().Remove(payment.PaymentId);
}

void IAPManager::VerifyUnfulfilledPayments() {
  if (!IsInitialized() || Platform::Get().reach == Reach::None) return;
  for (auto& payment : std::vector(payments_)) {
    if (!payment.IsPaid()) continue;
    if (IsOfOther(payment))
      Settle(payment).Detach();
    else if (Known(&Product::id, payment.ProductId))
      CompleteLate(payment).Detach();
    else
      DebugUtil::LogError("no shop row sells {0}: its payment is kept for a later version of the game",
                          payment.ProductId);
  }
  std::vector<UnfulfilledPayment> left;
  for (auto [payment, product] : Delivered())
    if (!IsOfWeb(product) && !Find(&UnfulfilledPayment::PaymentId, payment)) left.push_back({payment, product});
  for (auto& payment : left) Settle(payment).Detach();
}
// Runs separately for each payment, so that one that is stuck doesn't hold up the others.
Task<> IAPManager::CompleteLate(UnfulfilledPayment payment) {
  if (busy_.contains(payment.TransactionId)) co_return;
  Guard own = Reserve(payment.TransactionId);
  while (busy_.contains(payment.ProductId)) co_await NextFrame();
  Guard busy = Reserve(payment.ProductId);
  co_await Complete(payment.TransactionId, SaleRoad::Late);
}

Task<> IAPManager::Remind() {
  for (;;) {
    co_await Milliseconds(kRemind);
    auto waits = std::ranges::find_if(
        payments_, [&](auto& payment) { return payment.IsPaid() && !busy_.contains(payment.ProductId); });
    if (waits != payments_.end())
      EventManager::Instance().Trigger(SDKEvents::UnfulfilledPaymentPending{waits->ProductId});
  }
}

Task<std::optional<std::vector<std::string>>> IAPManager::RestorePurchases() {
  std::vector<std::string> owned;
  bool confirmed = true;
  if (!IsInitialized()) co_return owned;
  const std::vector<StoreSale> sales = co_await store_->Restore();
  for (auto& sale : sales) {
    auto* product = Known(&Product::storeId, sale.product);
    if (!product) continue;  // the tables have changed since the last answer, and no longer sell it
    const std::string id = product->id;
    wire::CCheckSubPayments ask;
    ask.set_product_id(sale.product);
    ask.set_receipt(sale.receipt);
    ask.set_purchase_type(product->kind == StoreProductKind::Subscription ? wire::CCheckSubPayments::SUBSCRIPTION
                                                                          : wire::CCheckSubPayments::NONCONSUMABLE);
    auto answer = co_await Ask<wire::SCheckSubPayments>(this, ask);
    confirmed &= answer.error == wire::SUCCESS;
    for (auto& known : answer.message.subscriptions())
      if (!known.product_id().empty() && known.remaining_time() > 0 && !std::ranges::count(owned, id))
        owned.push_back(id);
  }
  if (owned.empty() && !confirmed) co_return std::nullopt;
  co_return owned;
}
