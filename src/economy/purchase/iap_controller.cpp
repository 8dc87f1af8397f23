#include "economy/purchase/iap_controller.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "analytics/bi_util.h"
#include "analytics/segmentation/user_segmentation.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "core/game.h"
#include "core/place_list.h"
#include "core/services/attribution_service.h"
#include "core/services/away_service.h"
#include "core/services/live_events_service.h"
#include "core/subjects.h"
#include "core/text/enum_name.h"
#include "economy/remove_ad_model.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/plugins/firebase_plugin.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;
using BiUtil::MonetizationIAPEventReason;
using BiUtil::MonetizationIAPEventType;

GAME_SYSTEM(IAPController);

namespace {

constexpr float kLongestWait = 120, kLongestWaitPaid = 15;  // seconds
constexpr int32_t kCurrencyRow = 6;                         // its price tells which currency the player pays in

RowRef<Shop> RowOf(int32_t id) { return GameConfigManager::Instance()->GetShopCfgById(id); }
BiUtil::ItemChangeReasonArgs Bought(const Shop& row) {
  return {.reason = BiUtil::ItemChangeReason::Iap, .data1 = row.Product_id_google2};
}

// Returns the coins that the price of this row buys, at the best rate among the shop's coin offers that cost no more,
// or else at the rate of the cheapest one.
ItemData WorthInCoins(const Shop& sold) {
  const float price = PriceOf(sold);
  float best = 0, ofCheapest = 0, cheapest = std::numeric_limits<float>::max();
  for (auto& row : GameConfigManager::Instance()->ShopList()) {
    const float cost = PriceOf(row);
    if (row.ShopType != int32_t(IAPShopType::Coin) || row.ItemCnt.empty() || cost <= 0) continue;
    const float rate = float(row.ItemCnt[0]) / cost;
    if (cost <= price) best = std::max(best, rate);
    if (cost < cheapest) cheapest = cost, ofCheapest = rate;
  }
  return {kCoinItem, int32_t(std::ceil(price * (best > 0 ? best : ofCheapest)))};
}

// The reason that statistics get for goods promised in addition to the row. Some kinds of offers have a reason of their
// own.
BiUtil::ItemChangeReasonArgs Promised(const Shop& row) {
  auto reason = Bought(row);
  const auto type = IAPShopType(row.ShopType);
  if (type == IAPShopType::PiggyBank) reason.reason = BiUtil::ItemChangeReason::PiggyBank;
  if (type == IAPShopType::ScrewOnePlusOne) reason.reason = BiUtil::ItemChangeReason::ScrewOnePlusOneBuyFreeGift;
  if (type == IAPShopType::Recharge) reason.data1 = "recharge_gift_pack";
  if (type == IAPShopType::SelectablePack || type == IAPShopType::SlotGiftPack) reason.data1 = std::to_string(row.Id);
  return reason;
}

std::map<FsmStateType, SalePlace>& SalePlaces() {
  static std::map<FsmStateType, SalePlace> places;
  return places;
}
void TellShopId(const Shop& row, const std::string& other) {
  std::pair<std::string, std::string> place{"out", ""};
  auto game = Main::Game();
  if (game && (other.empty() || row.Id > IAPController::ShopTypeIdFlag))
    for (auto& [mode, tell] : SalePlaces())
      if (game->IsIn(mode)) Guarded("where a purchase was made", [&] { place = tell(); });
  BiUtil::SendGameEvent(BiUtil::GameEventIapShopId, row.Id, row.Price, place.first, place.second);
}

// Reports a purchase to tracking services. They count these packs and prices under names of their own.
void TellTrackers(const Shop& row) {
  struct Named {
    const char *what, *name;
  };
  constexpr Named kPacks[] = {{".shop.pack1", "PURCHASE_PACK1_4_99"},
                              {".shop.pack2", "PURCHASE_PACK2_9_99"},
                              {".shop.pack3", "PURCHASE_PACK3_19_99"},
                              {".shop.pack7", "PURCHASE_PACK7_6_99"}};
  constexpr Named kPrices[] = {{"1.99", "PURCHASE_ONETIME_1_99"},
                               {"4.99", "PURCHASE_ONETIME_4_99"},
                               {"8.99", "PURCHASE_ONETIME_8_99"},
                               {"13.99", "PURCHASE_ONETIME_13_99"}};
  for (auto& pack : kPacks)
    if (row.Product_id == Platform::Get().package + pack.what) Analytics::Get().OnThirdPartyTracking(pack.name);
  for (auto& price : kPrices)
    if (row.Price == price.what) Analytics::Get().OnThirdPartyTracking(price.name);
}

void CountRevenue(const Shop& row, const StoreProduct* product, const UnfulfilledPayment& payment) {
  auto& save = GetStorage<StorageCommon>();
  const float price = payment.Dollars > 0 ? payment.Dollars : PriceOf(row);
  auto cents = uint64_t(std::nearbyint(price * 100));
  save.revenueUSDCents += cents;
  save.activeData.activeRevenueUSDCents += cents;
  ++save.revenueCount;
  save.lastRevenueTime = uint64_t(Platform::Get().NowMs());

  const double paid = product ? product->price : double(price);
  const std::string currency = product ? product->currency : "USD";
  auto told = Document::NewObject();
  told.Set("price", paid);
  told.Set("currency", currency);
  const std::string& transaction = payment.VerifiedId.empty() ? payment.TransactionId : payment.VerifiedId;
  told.Set("transactionId", transaction);
  told.Set("isTest", payment.IsTest);
  told.Set("productId", row.Product_id_google2);
  Attribution::Get().TrackEvent("purchase", 0, told.ToJson());
  FirebasePlugin::Instance().TrackEvent("purchase", {{"param", told.ToJson()}});
  if (auto& social = SDK::GetInstance().social; social && !payment.IsTest)
    social->LogPurchase(paid, currency, row.Product_id_google2, transaction);
  Analytics::Get().OnThirdPartyTracking(row.Product_id_google2);
}

// Returns true if the player only got coins of the same value, because the goods are of no use any more.
bool BroughtCoinsInstead(const IAPSuccessEvent& sale) {
  return sale.shop->ItemId.empty() && sale.goods.empty() && sale.gains->came == std::vector{WorthInCoins(*sale.shop)};
}

// Returns true for the first purchase of its kind, which must already be counted. A second one, paid later or on the
// web, unlocks nothing more.
bool IsFirstOfKind(const Shop& row, ShopBook& book) {
  int32_t times = 0;
  for (auto& other : GameConfigManager::Instance()->ShopList())
    if (other.ShopType == row.ShopType) times += book.GetPurchasedTimes(other.Id);
  return times <= 1;
}

}  // namespace

bool RegisterSalePlace(FsmStateType mode, SalePlace place) {
  if (!SalePlaces().emplace(mode, place).second)
    PlaceListBase::Report(Format("two tell of sales in the state {0}", int(mode)));
  return true;
}

void IAPController::Init() {
  model = New<IAPModel>();
  screwGameModel = New<ScrewGameIAPModel>();
  manager = New<IAPManager>(SDK::GetInstance().store, [this](const UnfulfilledPayment& payment, SaleRoad road) {
    return Deliver(payment, road);
  });
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &IAPController::OpenStore);
}
// Called after the login, when the tables are up to date.
void IAPController::OpenStore() {
  std::vector<IAPManager::Product> products;
  for (auto& row : GameConfigManager::Instance()->ShopList()) {
    auto& real = row.Product_really_id_google2;
    products.push_back(
        {row.Product_id_google2, real.empty() ? row.Product_id_google2 : real, StoreProductKind(row.PurchaseType)});
  }
  manager->Init(std::move(products));
}
ShopBook& IAPController::BookOf(const Shop& row) const {
  return row.Id > ShopTypeIdFlag ? static_cast<ShopBook&>(*screwGameModel) : *model;
}
void IAPController::ReportPurchase(MonetizationIAPEventType type, const std::string& product,
                                   MonetizationIAPEventReason reason) const {
  BiUtil::SendIAPEvent(
      {.type = type, .placement = placement_.place, .reason = reason, .productId = product, .data1 = placement_.data1});
}

// --- buying

void IAPController::Purchase(PurchaseParam what) { Buy(std::move(what)).Detach(); }
Task<> IAPController::Buy(PurchaseParam what) {
  auto row = RowOf(what.shopId);
  if (sale_ || !row) co_return;
  placement_ = what.placement;
  std::string product = row->Product_id_google2;
  ReportPurchase(MonetizationIAPEventType::MonetizationEventIapPurchaseClick, product);
  if (!manager->IsInitialized() || Platform::Get().reach == Reach::None)
    co_return OpenNotice({.text = "&key.UI_cannot_connect_to_google_play"});
  if (awaited_.contains(product)) co_return ShowPendingNotice(product);  // the player would pay twice
  if (manager->AwaitsConsent(product)) {
    co_await NextFrame();  // a notice whose button led here closes first
    const bool onlyOnce = row->PurchaseType != 0 || (row->ItemId.empty() && what.goods.empty());
    if (onlyOnce) co_return ShowPendingNotice(product);
    const auto again = Confirm({.text = "&key.UI_common_iap_again"});
    pendingNotice_ = {product, UIViewSystem::Instance()->Get<NoticeController>()};
    if (!co_await again || sale_) co_return;
    if (!manager->AwaitsConsent(product) && !manager->IsProductAlreadyOwned(product)) co_return;  // it has arrived
  }

  std::optional<StoreFailureReason> refused;
  bool told = false;  // the player knows that it is paid and will arrive later
  {
    auto mine = sale_ = std::make_shared<Sale>(product, what.asker, WaittingView::Hold(kLongestWait));
    Guard over([self = Ref(this), mine] {
      mine->waits.Release();
      if (!self) return;
      if (self->sale_ == mine) self->sale_ = nullptr;
      self->awaited_.erase(mine->product);
    });
    UnblockIfSlow(mine).Detach();
    Away::Get().RegisterPauseReason(PauseReasonMask::Pay);
    refused = co_await manager->PurchaseProduct(product, std::move(what.goods), std::move(what.run));
    told = awaited_.contains(product);
  }
  if (!refused) co_return;
  const bool cancelled = refused == StoreFailureReason::UserCancelled;
  const bool declined = refused == StoreFailureReason::PaymentDeclined;
  // Don't say that it failed if it may have been paid: the player would pay again.
  if (refused == StoreFailureReason::ExistingPurchasePending ||
      (!cancelled && !declined && manager->IsProductAlreadyOwned(product))) {
    if (!told) ShowPendingNotice(product);
  } else {
    OpenNotice({.text = cancelled                                ? "&key.UI_common_iap"
                        : declined                               ? "&key.UI_common_iap_declined"
                        : refused == StoreFailureReason::Unknown ? "&key.UI_common_iap_no_answer"
                                                                 : "&key.UI_cannot_connect_to_google_play"});
  }
  ReportPurchase(MonetizationIAPEventType::MonetizationEventIapPurchaseNotSuccess, product,
                 cancelled ? MonetizationIAPEventReason::MonetizationEventReasonIapCancel
                           : MonetizationIAPEventReason::MonetizationEventReasonIapFail);
}
// Stops blocking the player if the server doesn't answer soon after the payment. The goods are delivered when it does.
Task<> IAPController::UnblockIfSlow(std::shared_ptr<Sale> sale) {
  double until = 0;
  while (sale_ == sale) {
    if (until == 0 && manager->IsProductAlreadyOwned(sale->product)) until = Time().realNow + kLongestWaitPaid;
    if (until > 0 && Time().realNow > until) {
      awaited_.insert(sale->product);
      sale->waits.Release();
      sale_ = nullptr;
      co_return ShowPendingNotice(sale->product);
    }
    co_await NextFrame();
  }
}
void IAPController::DeliverLate() {
  if (!std::exchange(late_, true)) DeliverWhenKnown().Detach();
}
void IAPController::DeliverIn(UIView& offer, std::function<bool(const Shop&)> sells) {
  EventManager::Instance().Of<SDKEvents::UnfulfilledPaymentPending>().Subscribe(
      {&offer, [this, sells](auto& payment) {
         auto row = GameConfigManager::Instance()->GetShopCfgByProductId(payment.productId);
         if (row && sells(*row)) DeliverLate();
       }});
}
Task<> IAPController::DeliverWhenKnown() {
  Guard over([this] { late_ = false; });
  co_await manager->Opened();
  co_await LiveEvents::Get().Listed();
  manager->VerifyUnfulfilledPayments();
}

// Saves the record of the payment, the goods and everything that features book for it in one piece.
bool IAPController::Deliver(const UnfulfilledPayment& payment, SaleRoad road) {
  auto row = GameConfigManager::Instance()->GetShopCfgByProductId(payment.ProductId);
  if (!row) return false;
  IAPSuccessEvent sale;
  sale.shop = row.get();
  const bool waits = sale_ && sale_->product == payment.ProductId;
  sale.asker = road == SaleRoad::Live && waits ? sale_->asker : nullptr;
  sale.road = road == SaleRoad::Live && !waits ? SaleRoad::Late : road;
  sale.run = payment.Run;
  sale.goods = ItemsOf(payment.GoodsId, payment.GoodsCnt);
  bool unforeseen = false;  // the player got coins instead, and the asker doesn't show those
  const bool done = BookTogether([&] {
    GetStorage<StorageGlobal>().completePayment.Set(payment.PaymentId, payment.ProductId);
    Count(*row, payment);
    unforeseen = !Book(sale, payment.ProductId);
  });
  TellShopId(*row, IapShopBiData3);
  if (!sale.asker || unforeseen) ShowLate(sale);
  if (done && waits && road == SaleRoad::Live) {  // the player needn't wait until the server has recorded it
    sale_->waits.Release();
    sale_ = nullptr;
  }
  return done;
}
void IAPController::Count(const Shop& row, const UnfulfilledPayment& payment) {
  Guarded("the count of a purchase", [&] { BookOf(row).AddPurchasedTimes(row.Id); });
  Guarded("the value of a purchase", [&] { CountRevenue(row, manager->GetProduct(row.Product_id_google2), payment); });
  if (auto segments = UserSegmentationController::Instance(); segments && row.Id <= ShopTypeIdFlag)
    Guarded("the record of a purchase", [&] { segments->AddPurchasedRecord(row); });
}
bool IAPController::Book(const IAPSuccessEvent& sale, const std::string& product) {
  auto& gains = *sale.gains;
  const Shop& row = *sale.shop;
  if (row.ShopType == int32_t(IAPShopType::NoAdPack)) {
    RemoveAdModel::Instance()->SetRemoveAd();
    gains.unlocked = IsFirstOfKind(row, BookOf(row));
  }
  if (row.ShopType == int32_t(IAPShopType::ScrewNoAd)) {
    RemoveAdModel::Instance()->SetScrewRemoveAd();
    gains.unlocked = IsFirstOfKind(row, BookOf(row));
    BiUtil::SendGameEvent(BiUtil::GameEventScrewPurchaseNoads);
  }
  Guarded("the items of a purchase", [&] { GrantBesides(sale, ItemsOf(row.ItemId, row.ItemCnt), Bought(row)); });
  Guarded("what a purchase promised", [&] { GrantBesides(sale, sale.goods, Promised(row)); });
  TellTrackers(row);
  ReportPurchase(MonetizationIAPEventType::MonetizationEventIapPurchaseSuccess, product);
  EventDispatcher::Instance().DispatchEventImmediately(sale);
  if (gains.unlocked || !gains.came.empty()) return true;
  const ItemData coins = WorthInCoins(row);
  GrantBesides(sale, {&coins, 1}, Bought(row));
  return false;
}
void IAPController::GrantBesides(const IAPSuccessEvent& sale, std::span<const ItemData> items,
                                 const BiUtil::ItemChangeReasonArgs& reason) {
  CommonUtils::AddUp(sale.gains->came, CommonUtils::AddRewards(items, reason));
}
std::vector<ItemData> IAPController::ClaimReward(const Shop& row, const std::string& payment, bool test) {
  IAPSuccessEvent sale;
  sale.shop = &row;
  sale.road = SaleRoad::Web;
  Count(row, {.TransactionId = payment, .IsTest = test});
  Book(sale, std::to_string(row.Id));
  return sale.gains->came;
}

void IAPController::ShowPendingNotice(const std::string& product) {
  auto notice = std::make_shared<NoticeUIData>();
  const bool paid = manager->IsProductAlreadyOwned(product);
  notice->DescString = paid ? "&key.UI_common_iap_paid" : "&key.UI_common_iap_waits";
  pendingNotice_ = {product, UIViewSystem::Instance()->Open<NoticeController>(notice)};
}

// Shows a delivery that no open screen shows: first a notice, then the items fly to their counters. One notice covers
// everything that arrives while it is open.
void IAPController::ShowLate(const IAPSuccessEvent& sale) {
  if (pendingNotice_.notice && pendingNotice_.product == sale.shop->Product_id_google2)
    UIViewSystem::Instance()->Close(pendingNotice_.notice);
  CommonUtils::AddUp(arrived_, sale.gains->came);
  arrives_ = Underway(arrived_);
  if (UIViewSystem::Instance()->Get<UnfulfilledPaymentsNoticeController>()) return;
  auto notice = std::make_shared<NoticeUIData>();
  notice->DescString = BroughtCoinsInstead(sale) ? "&key.UI_common_iap_coins" : "&key.UI_common_notice7";
  notice->HasCloseButton = false;
  notice->OKCallback = {this, [this] {
                          auto& fly = FlySystem::Instance();
                          const auto places = fly.PlacesAt(fly.Root(), arrived_.size());
                          for (size_t i = 0; i < arrived_.size(); ++i)
                            if (auto target = fly.GetShopTargetTransform(arrived_[i].id))
                              fly.FlyItem(arrived_[i].id, arrived_[i].cnt, places[i], fly.PlaceOf(target));
                        }};
  notice->CloseCallback = {this, [this] {
                             arrived_.clear();
                             arrives_ = {};
                           }};
  UIViewSystem::Instance()->Open<UnfulfilledPaymentsNoticeController>(notice);
}

Task<bool> IAPController::WatchVideo(int32_t shopId, Ref<UIView> asker) {
  auto& ads = AdLogicManager::Instance();
  if (co_await ads.TryShowRewardedVideo(eAdReward::Shop) != AdEnd::Earned) co_return false;
  auto row = RowOf(shopId);
  if (!row || row->ItemId.empty()) co_return false;
  ItemData coins{row->ItemId[0], ads.GetRewardRewardCnt(eAdReward::Shop)};
  CommonUtils::AddRewards({&coins, 1}, {.reason = BiUtil::ItemChangeReason::Ads, .data1 = "Shop"});
  IAPSuccessEvent sale;
  sale.shop = row.get();
  sale.asker = asker;
  sale.road = SaleRoad::Video;
  EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  co_return true;
}

void IAPController::OpenPartPopup(int32_t needCoins, ShopPartSource from, std::string data1) {
  OpenSmallShop(from, needCoins, std::move(data1));
  BiUtil::SendGameEvent(BiUtil::GameEventLackCoinShop, EnumName(from), needCoins);
}

// --- prices

std::string IAPController::GetPrice(int32_t shopId) const {
  auto row = RowOf(shopId);
  if (!row) return {};
  auto* product = manager ? manager->GetProduct(row->Product_id_google2) : nullptr;
  return product ? product->priceText : "$" + row->Price;
}
std::string IAPController::GetLocalSymbol() const {
  auto row = RowOf(kCurrencyRow);
  auto* product = row ? manager->GetProduct(row->Product_id_google2) : nullptr;
  return product ? product->priceText.substr(0, product->priceText.find_first_of("0123456789.,")) : "US$";
}
// Uses the highest exchange rate among the shop's rows, so that nobody has to pay more than the estimate.
double IAPController::GetLocalizedPrice(double dollars) const {
  if (!manager->IsInitialized() || GetLocalSymbol() == "US$") return dollars;
  if (rate_ == 0)
    for (auto& row : GameConfigManager::Instance()->ShopList()) {
      double price = 0;
      if (!ParseNumber(row.Price, price) || price == 0) continue;
      auto* product = manager->GetProduct(row.Product_id_google2);
      rate_ = std::max(rate_, (product ? product->price : price) / price);
    }
  return dollars * rate_;
}
std::string IAPController::GetLocalizedPriceString(double dollars) const {
  return WithCurrency(Format("{0:N2}", GetLocalizedPrice(dollars)));
}
std::string IAPController::WithCurrency(std::string_view amount) const {
  const std::string price = GetPrice(kCurrencyRow);
  const size_t digit = price.find_last_of("0123456789");
  return Format("{0}{1}{2}", GetLocalSymbol(), amount, digit == std::string::npos ? "" : price.substr(digit + 1));
}
