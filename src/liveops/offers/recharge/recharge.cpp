#include "liveops/offers/recharge/recharge.h"

#include "config/hub/modules/recharge_gift_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "items/rewards.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(RechargeGiftPackController);

namespace {
auto Group() { return RechargeGiftPackConfig::Model::Instance().Group(); }
}  // namespace

Ref<StorageActivityRechargeGiftPack> RechargeGiftPackController::Record() const {
  return RecordIn(RechargeGiftPackRecords(), [](auto&) {});
}
int32_t RechargeGiftPackController::UnlockLevel() const { return Group() ? Group()->OpenLevel : 0; }
bool RechargeGiftPackController::IsOpen() const {
  return Group() && Group()->IsOpen && LiveEvent::IsOpen() && Gift(Bought());
}
const RechargeGiftPackBase* RechargeGiftPackController::Gift(int32_t place) const {
  if (!Group() || place < 0 || place >= kPacks || size_t(place) >= Group()->Gifts.size()) return nullptr;
  return packs_.Find(&RechargeGiftPackBase::Id, Group()->Gifts[size_t(place)]).get();
}
std::vector<ItemData> RechargeGiftPackController::FinalReward() {
  if (!Group()) return {};
  return CommonUtils::AsGranted(ItemsOf(Group()->FinalRewardId, Group()->FinalRewardCnt));
}
Pack RechargeGiftPackController::PackOf(int32_t place) const {
  auto gift = Gift(place);
  return {gift ? gift->ShopId : 0, place == kPacks - 1 ? FinalReward() : std::vector<ItemData>(), Run().id};
}

bool RechargeGiftPackController::Sells(const Shop& row) const {
  return row.ShopType == int32_t(IAPShopType::Recharge) && Gift(Bought()) && Gift(Bought())->ShopId == row.Id;
}
void RechargeGiftPackController::Book(const IAPSuccessEvent& sale) {
  ++Record()->buyIndex;
  // Payments on the web or from an older version of the game don't include the extra gift.
  if (Bought() == kPacks && sale.goods.empty())
    IAPController::GrantBesides(sale, FinalReward(),
                                {.reason = BiUtil::ItemChangeReason::Iap, .data1 = "recharge_gift_pack"});
  EventDispatcher::Instance().DispatchEvent(EventName::BuyRechargeGiftPackSuccess);
}
bool RechargeGiftPackController::TryPop(LobbyTurn turn) {
  return IsOpen() && NotToday(Record()->lastPopupTime) && Open(std::move(turn)) && NoteNow(Record()->lastPopupTime);
}
