/*
 * Decides when a one-time box offer is open, which shop row it sells and when it pops up. Book
 * marks the purchase, which closes the offer through IsOpen.
 */
#include "liveops/offers/box_gift/box_gift.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/modules/crazy_box_gift.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "progress/match_model.h"

using namespace engine;

GAME_SYSTEM(CrazyBoxGiftController);

Ref<StorageActivityCrazyBoxGift> CrazyBoxGiftController::Record() const {
  return RecordIn(CrazyBoxGiftRecords(), [](auto&) {});
}
bool CrazyBoxGiftController::IsOpen() const {
  return LiveEvent::IsOpen() && !Record()->purchased && GetCurrentShopConfig();
}
RowRef<Shop> CrazyBoxGiftController::GetCurrentShopConfig() const {
  auto& rows = shop_.Rows();
  // A group without a row gives null, and that closes the offer as well.
  auto row = std::ranges::find(rows, CrazyBoxGiftConfig::Model::Instance().Group(), &CrazyBoxGiftShop::GroupId);
  return row == rows.end() ? nullptr : GameConfigManager::Instance()->GetShopCfgById(row->ShopId);
}

bool CrazyBoxGiftController::PopsUp() const {
  // The first popup needs no win; later ones need a level just won, at most once a day.
  return IsOpen() && !Record()->todayPoped && (!Record()->firstPop || IsJustWinInTMatch());
}
void CrazyBoxGiftController::OnPopped() {
  Record()->todayPoped = true;
  Record()->firstPop = true;
}
void CrazyBoxGiftController::OnNewDay() { Record()->todayPoped = false; }

bool CrazyBoxGiftController::Sells(const Shop& row) const { return row.ShopType == int32_t(IAPShopType::CrazyBoxGift); }
void CrazyBoxGiftController::Book(const IAPSuccessEvent&) {
  // Set before the event, so that its listeners already find the offer closed.
  Record()->purchased = true;
  EventDispatcher::Instance().DispatchEvent(EventName::CrazyBoxGiftPurchase);
}
