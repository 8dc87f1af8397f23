// A very cheap pack, which can be bought once in the triple match and once in the screw game.
#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

class IceBreakOffer : public SubSystem, public Offer {
 public:
  int32_t ShopId() const { return GetCfg() ? GetCfg()->ShopId : 0; }
  bool CanShowBanner() const { return GetCfg() && Book().GetPurchasedTimes(ShopId()) < 1; }
  bool Shown() const override { return CanShowBanner() && PlayerLevel() >= GetCfg()->UnlockLv; }
  int32_t Priced() const override { return ShopId(); }
  bool TryPopup(LobbyTurn turn);
  virtual RowRef<TMIceBreak> GetCfg() const = 0;
  virtual StorageNewIceBreak& Record() const = 0;

 protected:
  virtual ShopBook& Book() const = 0;
  virtual int32_t PlayerLevel() const = 0;
};
class NewIceBreakModel : public GlobalSystem<NewIceBreakModel, IceBreakOffer> {
 public:
  RowRef<TMIceBreak> GetCfg() const override {
    auto& rows = GameSystemConfigManager::Instance()->TMIceBreakList();
    return rows.empty() ? nullptr : &rows.front();
  }
  StorageNewIceBreak& Record() const override { return GetStorage<StorageGlobal>().newIceBreak; }
  bool Open(LobbyTurn turn) override;

 private:
  ShopBook& Book() const override { return *IAPController::Instance()->model; }
  int32_t PlayerLevel() const override { return Currency::Get().MainLevel(); }
};
class ScrewIceBreakModel : public GlobalSystem<ScrewIceBreakModel, IceBreakOffer> {
 public:
  RowRef<TMIceBreak> GetCfg() const override {
    auto& rows = ScrewGameConfigManager::Instance()->ScrewIceBreakList();
    return rows.empty() ? nullptr : &rows.front();
  }
  StorageNewIceBreak& Record() const override { return GetStorage<StorageScrew>().newIceBreak; }
  bool Open(LobbyTurn turn) override;

 private:
  ShopBook& Book() const override { return *IAPController::Instance()->screwGameModel; }
  int32_t PlayerLevel() const override { return ScrewMainLevel(); }
};
GAME_SYSTEM(NewIceBreakModel);
GAME_SYSTEM(ScrewIceBreakModel);

namespace {

template <class Model>
class IceBreakPopup : public PackPopup {
  int32_t ShopId() const override { return Model::Instance()->ShopId(); }
};
class NewIceBreakPopup : public IceBreakPopup<NewIceBreakModel> {
 public:
  static constexpr Address<NewIceBreakPopup> kAddress{"UIPacks/UINewIceBreakingPack"};
};
class ScrewIceBreakPopup : public IceBreakPopup<ScrewIceBreakModel> {
 public:
  static constexpr Address<ScrewIceBreakPopup> kAddress{"UIPacks/UINewIceBreakingPack"};
};
GAME_VIEW(NewIceBreakPopup);
GAME_VIEW(ScrewIceBreakPopup);

template <class Model>
class IceBreakRow : public ShopItemView {
 public:
  static ViewParam Sample() { return ShopItemView::Sample(); }
  static ViewParam Param() {
    auto row = GameConfigManager::Instance()->GetShopCfgById(Model::Instance()->ShopId());
    return row && Model::Instance()->CanShowBanner() ? std::make_shared<ShopItemViewParam>(row) : nullptr;
  }
  void OnViewOpen(ViewParam param) override {
    ShopItemView::OnViewOpen(std::move(param));
    EventDispatcher::Instance().AddEventListener(IAPSuccessEvent::kName, this, &IceBreakRow::HideWhenSold);
  }

 private:
  void HideWhenSold() { SceneObject()->SetActive(Model::Instance()->CanShowBanner()); }
};
class ShopIceBreakView : public IceBreakRow<NewIceBreakModel> {
 public:
  static constexpr Address<ShopIceBreakView> kAddress{"UINewIceBreakingPack/UIShopPropItemNewIce"};
};
class ScrewShopIceBreakView : public IceBreakRow<ScrewIceBreakModel> {
 public:
  static constexpr Address<ScrewShopIceBreakView> kAddress{"UINewIceBreakingPack/UIShopPropItemNewIce"};
};

// Registers the offer's daily reset, its popup, and its button on these pages.
template <class Model>
bool Join(const char* day, const char* name, uint8_t pages) {
  return RegisterDayReset(day, [] { Model::Instance()->Record().todayPopTimes = 0; }) &&
         JoinLobby({.name = name,
                    .pages = pages,
                    .sells = [](LobbyTurn turn) { return Model::Instance()->TryPopup(std::move(turn)); }}) &&
         RegisterLobbyEntry(
             {"ButtonNewIceBreakingPack", &kViewKind<OfferEntry<Model>>, pages, nullptr, "coins", "orange"});
}
const bool joined = Join<NewIceBreakModel>("NewIceBreak", "IceBreak", kClassicPage | kTMatchPage) &&
                    Join<ScrewIceBreakModel>("ScrewIceBreak", "ScrewIceBreak", kScrewPage);
const bool sold = RegisterShopEntry({"NewIceBreaking", &kViewKind<ShopIceBreakView>, &ShopIceBreakView::Param, true}) &&
                  RegisterShopEntry({"ScrewIceBreaking", &kViewKind<ScrewShopIceBreakView>,
                                     &ScrewShopIceBreakView::Param, false, true});

}  // namespace

bool NewIceBreakModel::Open(LobbyTurn turn) { return OpenInTurn<NewIceBreakPopup>(std::move(turn)); }
bool ScrewIceBreakModel::Open(LobbyTurn turn) { return OpenInTurn<ScrewIceBreakPopup>(std::move(turn)); }

// The first popup of a day opens at once, later ones only after a pause.
bool IceBreakOffer::TryPopup(LobbyTurn turn) {
  auto& record = Record();
  const uint64_t now = ServerTime::Get().NowMs();
  const char* why = !CanShowBanner()                                       ? "已购买"
                    : !Shown()                                             ? "未达到解锁等级"
                    : record.todayPopTimes >= GetCfg()->MaxPop             ? "每日弹出次数已满"
                    : record.todayPopTimes > 0 && now < record.nextPopTime ? "CD时间未到"
                                                                           : nullptr;
  if (why) return DebugUtil::Log("[新破冰礼包]{0}", why), false;
  if (!Open(std::move(turn))) return false;
  ++record.todayPopTimes;
  record.nextPopTime = now + uint64_t(GetCfg()->CD) * 1000;
  return true;
}
