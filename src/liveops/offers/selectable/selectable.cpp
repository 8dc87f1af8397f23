#include "liveops/offers/selectable/selectable.h"

#include <algorithm>

#include "config/hub/modules/selectable_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(SelectablePackController);

void SelectablePackController::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::TMATCH_GAME_FAIL, this, &SelectablePackController::OnFail);
}
bool SelectablePackController::AreTablesValid() const {
  constexpr size_t kCandidates = 8;  // places in the window
  for (auto& row : rows_.Rows())
    if (row.ItemIds.size() != kCandidates)
      LogFault(Format("配置可选商品数量不等于{0}个,检查配置或者修改需求", kCandidates));
  return std::ranges::all_of(
      rows_.Rows(), [](auto& row) { return !row.ItemIds.empty() && row.ItemIds.size() == row.ItemNums.size(); });
}
Ref<StorageActivitySelectablePack> SelectablePackController::Record() const {
  return RecordIn(SelectablePackRecords(), [](auto&) {});
}
std::vector<const SelectablePackReward*> SelectablePackController::Rows() const {
  std::vector<const SelectablePackReward*> rows;
  if (auto group = SelectablePackConfig::Model::Instance().Group())
    for (auto& row : rows_.Rows())
      if (row.GroupId == group->GroupId) rows.push_back(&row);
  return rows;
}
const SelectablePackReward* SelectablePackController::Row(Tier tier) const {
  for (auto* row : Rows())
    if (row->Rank == int32_t(tier)) return row;
  return nullptr;
}
bool SelectablePackController::IsOpen() const {
  return LiveEvent::IsOpen() && Row(Lower) && Row(Higher) && !(IsBought(Lower) && IsBought(Higher));
}
void SelectablePackController::OnFail() {
  if (IsOpen()) ++Record()->todayFailedCnt;
}

// --- the choice

std::vector<int32_t> SelectablePackController::Choice(Tier tier) const {
  std::vector<int32_t> places(Slots(tier), -1);
  auto row = Row(tier);
  if (!row) return places;
  auto& record = tier == Higher ? Record()->chosenHigherItems : Record()->chosenLowerItems;
  for (size_t slot = 0; slot < places.size(); ++slot)
    if (const int32_t place = record.Get(int32_t(slot), -1); place >= 0 && size_t(place) < row->ItemIds.size())
      places[slot] = place;
  return places;
}
// Stores what was bought as the choice, because the player may have chosen differently before the payment arrived.
void SelectablePackController::Keep(Tier tier, const std::vector<ItemData>& bought) {
  auto row = Row(tier);
  auto& record = tier == Higher ? Record()->chosenHigherItems : Record()->chosenLowerItems;
  for (size_t slot = 0; row && slot < bought.size(); ++slot) {
    int32_t place = -1;  // an item may be listed twice, with different counts
    for (size_t i = row->ItemIds.size(); i-- > 0;)
      if (row->ItemIds[i] == bought[slot].id && (place < 0 || row->ItemNums[i] == bought[slot].cnt)) place = int32_t(i);
    if (place >= 0) record.Set(int32_t(slot), place);
  }
}
void SelectablePackController::Choose(Tier tier, const std::vector<int32_t>& places) {
  auto& record = tier == Higher ? Record()->chosenHigherItems : Record()->chosenLowerItems;
  record.Clear();
  for (size_t slot = 0; slot < places.size(); ++slot)
    if (places[slot] >= 0) record.Set(int32_t(slot), places[slot]);
  auto& times = tier == Higher ? Record()->higherConfirmTimes : Record()->lowerConfirmTimes;
  ++times;
}
int32_t SelectablePackController::ConfirmTimes(Tier tier) const {
  return tier == Higher ? *Record()->higherConfirmTimes : *Record()->lowerConfirmTimes;
}
std::vector<ItemData> SelectablePackController::Chosen(Tier tier) const {
  std::vector<ItemData> items;
  for (int32_t place : Choice(tier))
    if (place >= 0) items.push_back({Row(tier)->ItemIds[size_t(place)], Row(tier)->ItemNums[size_t(place)]});
  return items;
}

// --- sales

bool SelectablePackController::IsBought(Tier tier) const {
  return Row(tier) && Record()->purchaseRecord.Get(Row(tier)->ShopId, false);
}
Pack SelectablePackController::PackOf(Tier tier) const {
  return {Row(tier) ? Row(tier)->ShopId : 0, Chosen(tier), Run().id};
}
bool SelectablePackController::Sells(const Shop& row) const {
  return row.ShopType == int32_t(IAPShopType::SelectablePack) &&
         std::ranges::any_of(Rows(), [&](auto* own) { return own->ShopId == row.Id; });
}
void SelectablePackController::Book(const IAPSuccessEvent& sale) {
  const Tier tier = Row(Higher) && Row(Higher)->ShopId == sale.shop->Id ? Higher : Lower;
  const auto chosen = sale.goods.empty() ? Chosen(tier) : sale.goods;
  if (sale.goods.empty())  // payments on the web or from an older version of the game don't include the items
    IAPController::GrantBesides(sale, chosen,
                                {.reason = BiUtil::ItemChangeReason::Iap, .data1 = std::to_string(sale.shop->Id)});
  Keep(tier, chosen);
  if (!IsBought(tier))
    BiUtil::SendGameEvent(BiUtil::GameEventOptionalGiftBuySuccess, tier == Higher ? "1" : "0", ConfirmTimes(tier),
                          ItemsAsText(chosen));
  Record()->purchaseRecord.Set(sale.shop->Id, true);
  EventDispatcher::Instance().DispatchEvent(EventName::SelectablePackBuySuccess);
}
bool SelectablePackController::TryPop(LobbyTurn turn) {
  if (!IsOpen()) return false;
  const bool first = Record()->lastPopupTime == 0;
  if (!first && Record()->todayFailedCnt != 1) return false;
  if (!NotToday(Record()->lastPopupTime) || !Open(std::move(turn))) return false;
  NoteNow(Record()->lastPopupTime);
  if (!first) Record()->todayFailedCnt = 2;
  return true;
}
