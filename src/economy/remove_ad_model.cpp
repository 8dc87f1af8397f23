#include "economy/remove_ad_model.h"

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "economy/purchase/iap_controller.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "progress/new_player.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

GAME_SYSTEM(RemoveAdModel);

namespace {

// The two games sell the removal of ads separately.
struct Side {
  const char* popup;
  IAPShopType type;
  int32_t packs;  // default shop row of the plain pack; the next row is the pack with a reward
  RowRef<IAP::RemoveAd> (*offer)();
  int32_t (*level)();
};
constexpr Side kTriple{"UIRemoveAdPopup", IAPShopType::NoAdPack, 100, &IAPModel::GetRemoveAdCfg,
                       &TMatchModel::GetMainLevel};
constexpr Side kScrews{"UIScrewRemoveAdPopup", IAPShopType::ScrewNoAd, 1'000'100, &ScrewGameIAPModel::GetRemoveAdCfg,
                       &ScrewMainLevel};

StorageRemoveAd& Record() { return GetStorage<StorageGlobal>().removeAd; }
bool IsBought(const Side& side) {
  return &side == &kScrews ? *GetStorage<StorageScrew>().removeAd.removeAd : *Record().removeAd;
}
bool IsUnlocked(const Side& side) {
  auto offer = side.offer();
  return offer && side.level() >= offer->UnlockLevel;
}
int32_t Pack(const Side& side, size_t idx) {
  auto offer = side.offer();
  return offer && offer->ShopIds.size() > idx ? offer->ShopIds[idx] : side.packs + int32_t(idx);
}

// Both games share the pause between two offers and the limit per day.
bool OpenByItself(const Side& side, LobbyTurn turn) {
  if (IsBought(side) || !IsUnlocked(side) || RemoveAdModel::Instance()->IsRemoveAdIgnore()) return false;
  auto& record = Record();
  auto offer = side.offer();
  if (!HasCooledDown(record.lastPopupTimestamp, offer->ShowInterval)) return false;
  const int32_t today = NotToday(record.lastPopupTimestamp) ? 0 : *record.popupDailyTimes;
  if (today > 0 && today >= offer->LimitPerDay) return false;
  auto param = std::make_shared<UIRemoveAdPopupData>(std::move(turn));
  param->purchaseId = Pack(side, 1);
  if (!UIViewSystem::Instance()->Open(side.popup, param)) return false;
  record.popupDailyTimes = today + 1;
  return NoteNow(record.lastPopupTimestamp);
}

const bool triple = JoinLobby({.name = "RemoveAds", .sells = [](LobbyTurn turn) {
                                 return RemoveAdModel::Instance()->TryToAutoOpen(std::move(turn));
                               }});
const bool screws = JoinLobby({.name = "ScrewRemoveAds", .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                                 return RemoveAdModel::Instance()->TryToAutoOpenScrew(std::move(turn));
                               }});

}  // namespace

void RemoveAdModel::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &RemoveAdModel::Forget);
  AdLogicManager::isRemoveAd = [](MixGamePlayType game) {
    Instance()->LookAtStore();
    return IsBought(game == MixGamePlayType::ScrewGame ? kScrews : kTriple);
  };
}

// Restores what was bought on another device or before a reinstall. Once per login is enough, because the store reports
// that only when it opens.
void RemoveAdModel::LookAtStore() {
  auto shop = IAPController::Instance();
  if (looked_ || !shop || !shop->manager->IsInitialized()) return;
  looked_ = true;
  auto owns = [&](ShopBook& book, const Side& side) {
    for (auto& item : book.GetIAPItemDatas())
      if (item.shopCfg->ShopType == int32_t(side.type) &&
          (shop->manager->HasOwnedProduct(item.shopCfg->Product_id) ||
           shop->manager->HasOwnedProduct(item.shopCfg->Product_id_google2)))
        return true;
    return false;
  };
  if (!IsBought(kTriple) && owns(*shop->model, kTriple)) SetRemoveAd();
  if (!IsBought(kScrews) && owns(*shop->screwGameModel, kScrews)) SetScrewRemoveAd();
}
bool RemoveAdModel::IsRemoveAd() { return AdLogicManager::isRemoveAd(CommonUtils::PresentGame()); }
void RemoveAdModel::SetRemoveAd() { Record().removeAd = true; }
void RemoveAdModel::SetScrewRemoveAd() { GetStorage<StorageScrew>().removeAd.removeAd = true; }

bool RemoveAdModel::IsUnlock() const { return IsUnlocked(kTriple); }
bool RemoveAdModel::IsScrewUnlock() const { return IsUnlocked(kScrews); }
bool RemoveAdModel::CanShow() const { return !IsBought(kTriple) && IsUnlock(); }
bool RemoveAdModel::CanScrewShow() const { return !IsBought(kScrews) && IsScrewUnlock(); }

bool RemoveAdModel::IsRemoveAdIgnore() const { return !IsNewPlayer(); }
bool RemoveAdModel::TryToAutoOpen(LobbyTurn turn) { return OpenByItself(kTriple, std::move(turn)); }
bool RemoveAdModel::TryToAutoOpenScrew(LobbyTurn turn) { return OpenByItself(kScrews, std::move(turn)); }
int32_t RemoveAdModel::GetRemoveAdPackShopId(int32_t idx) const { return Pack(kTriple, idx == 0 ? 0 : 1); }
int32_t RemoveAdModel::GetScrewRemoveAdPackShopId(bool hasReward) const { return Pack(kScrews, hasReward ? 1 : 0); }
