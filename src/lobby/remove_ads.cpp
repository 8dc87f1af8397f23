#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/item_data.h"
#include "core/services/texts_service.h"
#include "core/time/time_text.h"
#include "economy/purchase/iap_controller.h"
#include "economy/remove_ad_model.h"
#include "economy/shop/buy_button.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/popup.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

auto& Ads() { return *RemoveAdModel::Instance(); }

// Sells a pack that removes the ads. It may also contain items.
class UIRemoveAdPopup : public UIPopup {
 public:
  static constexpr Address<UIRemoveAdPopup> kAddress{"UIShop/UINoADS"};
  static ViewParam Sample() {
    auto data = std::make_shared<UIRemoveAdPopupData>();
    data->purchaseId = 101;
    return data;
  }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    if (auto data = std::dynamic_pointer_cast<UIRemoveAdPopupData>(param)) shopId_ = data->purchaseId;
    buy_->Sell({.shopId = shopId_,
                .asker = this,
                .placement = {BiUtil::MonetizationIAPEventPlacement::PlacementRemoveAdBundle, ""}});
    auto row = GameConfigManager::Instance()->GetShopCfgById(shopId_);
    const auto items = row ? ItemsOf(row->ItemId, row->ItemCnt) : std::vector<ItemData>();
    if (!items.empty()) desc_->SetText(FilledText("&key.UI_NoAds_2", Format("{0:N0}", items[0].cnt)));
    gifts_->SetActive(!items.empty());
    constexpr float kHigh = 1130, kGifts = 230;
    RectOf(SceneObject()->Find("Root")).SetSizeDelta({900, kHigh - (items.empty() ? kGifts : 0)});
    cell_->SetActive(false);
    for (auto& item : items) {
      auto cell = Copy(cell_, gifts_);
      cell->SetActive(true);
      items_.push_back(AddChildView<UIItemView>(cell, std::make_shared<ItemViewParam>(item)));
    }
    auto& bus = EventDispatcher::Instance();
    bus.Listen(this, &UIRemoveAdPopup::OnSale);
    bus.AddEventListener(EventName::RestorePurchasesSuccess, this, &UIRemoveAdPopup::OnRestored);
  }

 protected:
  Bound<Label> desc_{this, "Root/DescText"};
  Callback<void()> EmptyCloseAction() override { return {this, &UIRemoveAdPopup::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  void OnRestored() {
    if (Ads().IsRemoveAd()) DoViewClose();
  }
  void OnSale(const IAPSuccessEvent& sale) {
    if (sale.shop->Id != shopId_) return;
    if (!sale.asker) return DoViewClose();  // a late purchase, which shows its own notice
    if (sale.asker.get() != this) return;
    ThankForNoAds(sale, {this, &UIRemoveAdPopup::OnThanks});
  }
  void OnThanks() {
    for (auto& item : items_) item->Fly();
    DoViewClose();
  }
  int32_t shopId_ = 100;
  std::vector<Ref<UIItemView>> items_;
  Bound<Node> gifts_{this, "Root/Gifts"};
  Bound<Node> cell_{this, "Root/Gifts/UICommonItem"};
  Bound<BuyButton> buy_{this, "Root/BuyButton"};
  Bound<Button> close_{this, "Root/CloseButton", &UIRemoveAdPopup::OnClose};
};
GAME_VIEW(UIRemoveAdPopup);
class UIScrewRemoveAdPopup : public UIRemoveAdPopup {
 public:
  static constexpr Address<UIScrewRemoveAdPopup> kAddress{"UIShop/UINoADS"};
  static ViewParam Sample() { return UIRemoveAdPopup::Sample(); }
  void OnViewOpen(ViewParam param) override {
    UIRemoveAdPopup::OnViewOpen(std::move(param));
    desc_->SetKey("&key.UI_NoAds_screws");
  }
};
GAME_VIEW(UIScrewRemoveAdPopup);

template <bool screws, int32_t pack>
class AdsButton : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(IAPSuccessEvent::kName);
    RefreshOn(EventName::RestorePurchasesSuccess);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return screws ? Ads().CanScrewShow() : Ads().CanShow(); }
  LobbyFace Face() override { return {.text = IAPController::Instance()->GetPrice(Pack())}; }
  static int32_t Pack() {
    return screws ? Ads().GetScrewRemoveAdPackShopId(pack > 0) : Ads().GetRemoveAdPackShopId(pack);
  }
  void OnTap() override {
    auto data = std::make_shared<UIRemoveAdPopupData>();
    data->purchaseId = Pack();
    UIViewSystem::Instance()->Open(screws ? "UIScrewRemoveAdPopup" : "UIRemoveAdPopup", data);
  }
};
constexpr uint8_t kTriplePages = kClassicPage | kTMatchPage;
const bool joined =
    RegisterLobbyEntry({"ButtonADS", &kViewKind<AdsButton<false, 0>>, kTriplePages, nullptr, "no-ads", "red"}) &&
    RegisterLobbyEntry({"ButtonDiscount", &kViewKind<AdsButton<false, 1>>, kTriplePages, nullptr, "gift", "red"}) &&
    RegisterLobbyEntry({"ButtonADS", &kViewKind<AdsButton<true, 0>>, kScrewPage, nullptr, "no-ads", "red"}) &&
    RegisterLobbyEntry({"ButtonDiscount", &kViewKind<AdsButton<true, 1>>, kScrewPage, nullptr, "gift", "red"});

}  // namespace
