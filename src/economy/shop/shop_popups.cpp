#include "economy/shop/shop_popups.h"

#include <algorithm>

#include "analytics/abtest/ab_test.h"
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/lobby.h"
#include "core/place_list.h"
#include "core/services/analytics_service.h"
#include "core/text/enum_name.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/sort.h"
#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ShopPartPopup);
GAME_VIEW(ShopWholePopup);
GAME_VIEW(LobbyShopView);
GAME_VIEW(ScrewShopPartPopup);
GAME_VIEW(ScrewShopMainPopup);

namespace {

constexpr int32_t kFewCoins = 100;  // players who lack more get larger offers, unless they keep refusing them

constexpr std::string_view kEntries[] = {"GoldenPass", "NewIceBreaking", "ScrewGoldenPass", "ScrewIceBreaking"};
constinit PlaceList<ShopEntry> entries{"offers in the shop", kEntries};
bool IsKind(const Shop& row, IAPShopType type) { return row.ShopType == int32_t(type); }
bool HasVideo() {
  auto& ads = AdLogicManager::Instance();
  return ads.IsRewardUnlock(eAdReward::Shop) && ads.GetRewardLastCount(eAdReward::Shop) > 0;
}
StorageShop& Record() { return GetStorage<StorageGlobal>().shop; }
int32_t MostRefusals() { return GameSystemConfigManager::Instance()->GlobalConfig().NotBuyShopPartMaxTimes; }

std::vector<int32_t> TripleMatchRows(const ShopBaseViewParam& param) {
  const bool large = param.needCoins > kFewCoins && Record().partNotBuyTimes < MostRefusals();
  std::vector<int32_t> ids;
  for (auto& item : IAPController::Instance()->model->GetIAPItemDatas())
    if (!param.onlyPopUp || (large ? item.popUp2 : item.popUp)) ids.push_back(item.shopCfg->Id);
  return ids;
}
// Sorted by kind, from the removal of ads to coins. For players of the test group, the small shop keeps the order of
// its list.
std::vector<int32_t> ScrewRows(const ShopBaseViewParam& param) {
  constexpr int32_t kOnlyTripleMatch = 2;
  auto& book = *IAPController::Instance()->screwGameModel;
  const bool test = ScrewGameIAPModel::IsTestGroup();
  std::vector<int32_t> ids;
  if (param.onlyPopUp)
    ids = book.PopupShopIds(param.needCoins);
  else
    for (auto& item : book.GetIAPItemDatas())
      if (item.type != kOnlyTripleMatch) ids.push_back(item.shopCfg->Id);
  for (auto& item : book.GetIAPItemDatas())
    if (item.onlyTestGroup && !test) std::erase(ids, item.shopCfg->Id);
  auto type = [](int32_t id) {
    auto row = GameConfigManager::Instance()->GetShopCfgById(id);
    return row ? row->ShopType : 0;
  };
  if (!test || !param.onlyPopUp) StableSort(ids, [&](int32_t a, int32_t b) { return type(a) > type(b); });
  return ids;
}
constexpr ShopSide kTripleMatch{IAPShopType::Coin,
                                IAPShopType::Pack,
                                IAPShopType::NoAdPack,
                                []() -> ShopBook& { return *IAPController::Instance()->model; },
                                []() -> bool { return GetStorage<StorageGlobal>().removeAd.removeAd; },
                                &TripleMatchRows};
constexpr ShopSide kScrews{IAPShopType::ScrewCoin,
                           IAPShopType::ScrewPack,
                           IAPShopType::ScrewNoAd,
                           []() -> ShopBook& { return *IAPController::Instance()->screwGameModel; },
                           []() -> bool { return GetStorage<StorageScrew>().removeAd.removeAd; },
                           &ScrewRows,
                           true};

}  // namespace

bool RegisterShopEntry(ShopEntry entry) { return entries.Fill(entry.name, entry); }

// --- the list

void ShopBaseView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<ShopBaseViewParam>(param);
  if (!param_) param_ = std::make_shared<ShopBaseViewParam>();
}

const ShopSide& ShopBaseView::Side() const { return kTripleMatch; }
std::optional<ShopPartSource> ShopBaseView::SourceOf(const IAPSuccessEvent& sale) {
  for (auto view = sale.asker; view; view = view->ParentView())
    if (auto* shop = dynamic_cast<ShopBaseView*>(view.get())) return shop->param_->source;
  return {};
}

// Returns true if the player lacks coins to continue a level of the triple match, has paid before, and is in the test
// group with these offers.
bool ShopBaseView::OffersNextStep() const {
  return !Side().forScrews && param_->onlyPopUp && param_->source == ShopPartSource::relive &&
         ABShopModel::Instance()->UseNewRule() && IAPController::Instance()->model->IsPlayerPurchased();
}
std::vector<ShopItemViewParam> ShopBaseView::Rows() {
  auto& book = Side().book();
  std::vector<ShopItemViewParam> rows;
  bool video = !Side().forScrews && HasVideo();
  auto add = [&](int32_t shopId, bool onlyVideo) {
    auto* item = book.GetDrivedWithBundleList(shopId);
    if (!item) return;
    bool free = IsKind(*item->shopCfg, Side().coins) && std::exchange(video, false);
    if (free) rows.push_back({item->shopCfg, true});
    if (!free || !onlyVideo) rows.push_back({item->shopCfg});
  };
  if (OffersNextStep()) {
    for (auto& row : IAPController::Instance()->model->GetShowShopCfgs(param_->needCoins)) add(row->Id, true);
    return rows;
  }
  for (int32_t id : Side().rows(*param_))
    if (!book.IsInBundleList(id)) add(id, false);
  return rows;
}
void ShopBaseView::Init() {
  if (std::exchange(init_, true)) return;
  AddEntries();
  for (auto& row : Rows()) Add(row);
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &ShopBaseView::OnSale);
  bus.AddEventListener(EventName::RestorePurchasesSuccess, this, &ShopBaseView::OnRestored);
  bus.AddEventListener(EventName::GoldenPassGuideGateShow, this, &ShopBaseView::AddEntries);
}
void ShopBaseView::AddEntries() {
  if (OffersNextStep()) return;
  size_t place = 0;
  for (auto* filled : entries) {
    auto& entry = filled->value;
    if (std::ranges::count(entries_, entry.name)) {
      ++place;
      continue;
    }
    if (entry.forScrews != Side().forScrews || (param_->onlyPopUp && !entry.inSmallShop)) continue;
    Guarded(entry.name, [&] {
      auto param = entry.param();
      if (!param) return;
      auto node = MakeChild(entry.view->address, content_, false);
      node->SetIndex(place++);
      AddChild(*entry.view, node, param);
      entries_.push_back(entry.name);
    });
  }
}
void ShopBaseView::Add(const ShopItemViewParam& row) {
  auto param = std::make_shared<ShopItemViewParam>(row);
  // Adds a title above the first row of each kind. Only the whole screw shop has titles.
  auto title = [&](const char* name, const char* text) {
    if (!Side().forScrews || param_->onlyPopUp || content_->Find(name)) return;
    auto node = MakeChild("UIShop/UIShopTitle", content_, false);
    node->SetName(name);
    node->Find<Label>("Text")->SetKey(text);
  };
  auto make = [&](const char* address, Ref<Node> parent) {
    rows_.push_back(AddChildView<ShopItemView>(address, parent, param));
  };
  if (row.video) {
    make("UIShop/UIShopCoinItem1", content_);
  } else if (IsKind(*row.row, Side().coins)) {
    title("CoinsTitle", "&key.item_name_coin");
    if (!coins_ || content_->Children().back() != coins_) coins_ = MakeChild("UIShop/UIShopCoins", content_, false);
    make("UIShop/UIShopCoinItem2", coins_);
  } else if (IsKind(*row.row, Side().pack)) {
    title("PacksTitle", "&key.UI_shop_packs");
    make(row.row->BgType == 1 ? "UIShop/UIShopPropItem2" : "UIShop/UIShopPropItem1", content_);
  } else if (IsKind(*row.row, Side().noAds) && !Side().hasNoAds()) {
    bool first = !noAds_;
    if (first) {
      title("NoAdsTitle", "&key.UI_lobby_no_ads");
      noAds_ = MakeChild("UIShop/UIShopADItem", content_, false);
      noAds_->Find("Root2")->SetActive(false);
    }
    auto root = noAds_->Find(first ? "Root1" : "Root2");
    root->SetActive(true);
    rows_.push_back(AddChildView<ShopItemView>(root, param));
  }
}

// Shrinks the popup if its rows leave room.
void ShopBaseView::FitHeight() {
  auto root = SceneObject()->Find("Root");
  auto list = SceneObject()->Find("Root/List");
  if (!root || !list) return;
  float room = list->Rectangle()->Area().height, wanted = content_->Rectangle()->Area().height;
  if (wanted >= room) return;
  Vec2 size = root->Rectangle()->Area().Size();
  root->Rectangle()->SetSize({size.x, size.y - room + wanted});
}

Task<> ShopBaseView::ShowPacks() {
  co_await NextFrame();
  co_await NextFrame();  // the list has its layout by now
  auto pack = std::ranges::find_if(rows_, [this](auto& row) { return row && IsKind(row->Row(), Side().pack); });
  if (pack != rows_.end()) CommonUtils::ScrollToCenter(content_->GetAbove<ScrollView>(), (*pack)->SceneObject());
}

// Called for every purchase, wherever it was made.
void ShopBaseView::OnSale(const IAPSuccessEvent& sale) {
  bool video = sale.road == SaleRoad::Video;
  if (IsKind(*sale.shop, Side().noAds)) OnRestored();
  auto* next = Side().book().GetDrivedWithBundleList(sale.shop->Id);
  for (auto& row : rows_) {
    if (!row || row->Row().Id != sale.shop->Id) continue;
    if (row->IsVideo())
      HasVideo() ? row->Refresh({sale.shop, true}) : row->SceneObject()->SetActive(false);
    else if (!next)
      row->SceneObject()->SetActive(false);
    else if (next->shopCfg->Id != sale.shop->Id)
      row->Refresh({next->shopCfg});
  }
  if ((Side().forScrews ? param_->needCoins > 0 : param_->onlyPopUp) && !video)
    BiUtil::SendGameEvent(BiUtil::GameEventLackCoinShopBuy, sale.shop->Id,
                          EnumName(param_->source.value_or(ShopPartSource{})), param_->needCoins);
}
void ShopBaseView::OnRestored() {
  if (!noAds_ || !Side().hasNoAds()) return;
  noAds_->SetActive(false);
  if (auto title = content_->Find("NoAdsTitle")) title->SetActive(false);
}

// --- the small shop

ViewParam ShopPartPopup::Sample() {
  auto param = std::make_shared<ShopPartPopupParam>();
  param->needCoins = 900;
  return param;
}
void ShopPartPopup::OnViewOpen(ViewParam param) {
  auto shop = std::make_shared<ShopBaseViewParam>();
  shop->onlyPopUp = true;
  if (auto* lack = dynamic_cast<ShopPartPopupParam*>(param.get())) {
    shop->needCoins = NeedCoins = lack->needCoins;
    shop->source = Source = lack->source;
    onPurchase_ = lack->onPurchase;
    shop->placement = lack->placement;
  }
  ShopBaseView::OnViewOpen(shop);
  Init();
  moreButton_->node()->SetLast();
  FitHeight();
  EventDispatcher::Instance().Listen(this, &ShopPartPopup::OnSale);
}
void ShopPartPopup::OnSale(const IAPSuccessEvent& sale) {
  onPurchase_(sale.shop->Id);
  if (!Side().forScrews && NeedCoins > kFewCoins) Record().stopRecordPartNotBuyTimes = true;
}
// Counts how often the player leaves the larger offers without ever buying one. After several times, only smaller
// offers are shown.
Task<> ShopPartPopup::OnViewClose() {
  auto& record = Record();
  if (!Side().forScrews && !record.stopRecordPartNotBuyTimes && NeedCoins > kFewCoins) {
    ++record.partNotBuyTimes;
    if (record.partNotBuyTimes >= MostRefusals()) record.stopRecordPartNotBuyTimes = true;
  }
  co_await ShopBaseView::OnViewClose();
}
void ShopPartPopup::MoreOnClick() {
  CloseOnClick();
  auto whole = std::make_shared<ShopBaseViewParam>();
  whole->placement = param_->placement;
  UIViewSystem::Instance()->Open<ShopWholePopup>(whole);
  BiUtil::SendGameEvent(BiUtil::GameEventLackCoinShopMore, EnumName(Source), NeedCoins);
}

void OpenSmallShop(ShopPartSource from, int32_t needCoins, std::string data1) {
  auto param = std::make_shared<ShopPartPopupParam>();
  param->placement = {BiUtil::MonetizationIAPEventPlacement::PlacementCoinNotEnough, std::move(data1)};
  param->needCoins = needCoins;
  param->source = from;
  if (CommonUtils::PresentGame() == MixGamePlayType::ScrewGame)
    UIViewSystem::Instance()->Open<ScrewShopPartPopup>(param);
  else
    UIViewSystem::Instance()->Open<ShopPartPopup>(param);
}

void ShopWholePopup::OnViewOpen(ViewParam param) {
  auto shop = std::make_shared<ShopBaseViewParam>();
  if (auto* given = dynamic_cast<ShopBaseViewParam*>(param.get())) *shop = *given;
  shop->onlyPopUp = false;
  ShopBaseView::OnViewOpen(shop);
  Init();
  if (shop->atPacks) ShowPacks().Detach();
}

void LobbyShopView::OnViewOpen(ViewParam param) {
  ShopBaseView::OnViewOpen(param);
  EventDispatcher::Instance().Listen(this, &LobbyShopView::OnPage);
}
void LobbyShopView::OnPage(const LobbyNavigationActiveTypeEvent& page) {
  if (page.type != UILobbyNavigationBarViewUIType::Shop) return;
  using enum BiUtil::MonetizationIAPEventPlacement;
  param_->placement = {page.tapped ? PlacementLobbyClickShop : PlacementLobbyClickCoin, ""};
  Init();
}

void ScrewShopPartPopup::OnViewOpen(ViewParam param) {
  ScrewGameIAPModel::RemoveUnsedRecord();
  ShopPartPopup::OnViewOpen(std::move(param));
}
const ShopSide& ScrewShopPartPopup::Side() const { return kScrews; }
void ScrewShopPartPopup::MoreOnClick() {
  CloseOnClick();
  auto param = std::make_shared<ShopBaseViewParam>(*param_);
  param->onlyPopUp = false;
  UIViewSystem::Instance()->Open<ScrewShopMainPopup>(param);
  BiUtil::SendGameEvent(BiUtil::GameEventLackCoinShopMore);
}
void ScrewShopMainPopup::OnViewOpen(ViewParam param) {
  noBanner_ = AdLogicManager::Instance().HideBanner();
  const auto* own = dynamic_cast<ShopBaseViewParam*>(param.get());
  const bool more = own && own->source;  // it was opened from the small shop, which reports that itself
  if (!more) BiUtil::SendGameEvent(BiUtil::GameEventScrewCheckOut);
  ShopWholePopup::OnViewOpen(std::move(param));
}
const ShopSide& ScrewShopMainPopup::Side() const { return kScrews; }
