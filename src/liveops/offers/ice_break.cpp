// A first purchase that costs next to nothing, once.
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/lobby_checks.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

StorageNewIceBreak& Kept() { return GetStorage<StorageGlobal>().newIceBreak; }

}  // namespace

class NewIceBreakModel : public GlobalSystem<NewIceBreakModel>, public Offer {
 public:
  RowRef<TMIceBreak> GetCfg() const {
    auto& rows = GameSystemConfigManager::Instance()->TMIceBreakList();
    return rows.empty() ? nullptr : &rows.front();
  }
  int32_t ShopId() const { return GetCfg() ? GetCfg()->ShopId : 0; }
  bool CanShowBanner() const { return GetCfg() && IAPController::Instance()->model->GetPurchasedTimes(ShopId()) < 1; }
  bool Shown() const override { return CanShowBanner() && Currency::Get().MainLevel() >= GetCfg()->UnlockLv; }
  bool Open(LobbyTurn turn) override;
  bool TryPopup(LobbyTurn turn);
};
GAME_SYSTEM(NewIceBreakModel);

namespace {

class NewIceBreakPopup : public PackPopup {
 public:
  static constexpr Address<NewIceBreakPopup> kAddress{"UIPacks/UINewIceBreakingPack"};

 private:
  int32_t ShopId() const override { return NewIceBreakModel::Instance()->ShopId(); }
};
GAME_VIEW(NewIceBreakPopup);

class ShopIceBreakView : public ShopItemView {
 public:
  static constexpr Address<ShopIceBreakView> kAddress{"UINewIceBreakingPack/UIShopPropItemNewIce"};
  static ViewParam Sample() { return ShopItemView::Sample(); }
  void OnViewOpen(ViewParam param) override {
    ShopItemView::OnViewOpen(std::move(param));
    EventDispatcher::Instance().AddEventListener(IAPSuccessEvent::kName, this, &ShopIceBreakView::HideWhenSold);
  }

 private:
  void HideWhenSold() { SceneObject()->SetActive(NewIceBreakModel::Instance()->CanShowBanner()); }
};

const bool day = RegisterDayReset("NewIceBreak", nullptr, [] { Kept().todayPopTimes = 0; });
const bool pops = RegisterLobbyCheck(
    "CheckTMIceBreakingPack", [](LobbyTurn turn) { return NewIceBreakModel::Instance()->TryPopup(std::move(turn)); });
const bool gate = RegisterLobbyEntry({"ButtonNewIceBreakingPack", &kViewKind<OfferEntry<NewIceBreakModel>>,
                                      kClassicPage | kTMatchPage, nullptr, "surprise", "orange"});
const bool sold = RegisterShopEntry({"NewIceBreaking", &kViewKind<ShopIceBreakView>,
                                     [] {
                                       auto model = NewIceBreakModel::Instance();
                                       auto row = GameConfigManager::Instance()->GetShopCfgById(model->ShopId());
                                       return row && model->CanShowBanner()
                                                  ? ViewParam(std::make_shared<ShopItemViewParam>(row))
                                                  : nullptr;
                                     },
                                     true});

}  // namespace

bool NewIceBreakModel::Open(LobbyTurn turn) { return OpenInTurn<NewIceBreakPopup>(std::move(turn)); }
// The first time of a day at once.
bool NewIceBreakModel::TryPopup(LobbyTurn turn) {
  auto& kept = Kept();
  const uint64_t now = ServerTime::Get().NowMs();
  if (!Shown() || kept.todayPopTimes >= GetCfg()->MaxPop) return false;
  if (kept.todayPopTimes > 0 && now < kept.nextPopTime) return false;
  if (!Open(std::move(turn))) return false;
  ++kept.todayPopTimes;
  kept.nextPopTime = now + uint64_t(GetCfg()->CD) * 1000;
  return true;
}
