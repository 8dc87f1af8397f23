#include "liveops/offers/wheel/wheel.h"

#include <algorithm>

#include "config/rows/game.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(KittenWheelController);

namespace {
void Dispatch(std::string_view event) { EventDispatcher::Instance().DispatchEvent(event); }
}  // namespace

void KittenWheelController::Init() {
  EventDispatcher::Instance().Listen(this, &KittenWheelController::OnSale);
  EventDispatcher::Instance().AddEventListener(EventName::BackFromTMatch, this, &KittenWheelController::OnBack);
}
bool KittenWheelController::AreTablesValid() const {
  return std::ranges::all_of(rows_.Rows(), [](auto& row) {
    return row.CostCoin > 0 && row.RechargeTarget > 0 && row.Weight.size() == kSectors &&
           row.Multiples.size() == kSectors;
  });
}
Ref<StorageActivityKittenWheel> KittenWheelController::Record() const {
  return RecordIn(KittenWheelRecords(), [](auto&) {});
}
void KittenWheelController::OnNewDay() {
  Record()->popWithPurchaseCnt = 0;
  Record()->popedWithBack = false;
}
const KittenWheelRewards& KittenWheelController::RowAt(int32_t place) const {
  auto& rows = rows_.Rows();
  return rows.empty() ? rows_.First() : rows[std::min(size_t(std::max(0, place)), rows.size() - 1)];
}
const KittenWheelRewards& KittenWheelController::Row() const { return RowAt(Record()->curIndex); }
int32_t KittenWheelController::Prize(const KittenWheelRewards& row, size_t sector) const {
  return sector < row.Multiples.size() ? int32_t(int64_t(row.CostCoin) * row.Multiples[sector] / 100) : 0;
}
int32_t KittenWheelController::Turns() const { return HasTables() ? Record()->reachIndex - Record()->curIndex : 0; }

// --- purchases

void KittenWheelController::OnSale(const IAPSuccessEvent& sale) {
  if (sale.road == SaleRoad::Video || !IsOpen()) return;
  if (IsShown())
    BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatShopBuy, Record()->curIndex + 1, sale.shop->Id, Needed(),
                          Prize(Row(), kSectors - 1));
  else
    bought_ = true;
  if (float price = 0; ParseNumber(sale.shop->Price, price)) {
    // A store that sells in dollars knows best what the player has paid.
    auto& store = *IAPController::Instance();
    const auto* product =
        store.GetLocalSymbol() == "US$" ? store.manager->GetProduct(sale.shop->Product_id_google2) : nullptr;
    Count(product ? float(product->price) : price);
  }
  Dispatch(EventName::KittenWheelRefreshAmount);
}
void KittenWheelController::Count(float dollars) {
  constexpr float kHalfCent = 0.005f;
  auto record = Record();
  for (;;) {
    const float need = RowAt(record->reachIndex).RechargeTarget - record->curAmount;
    if (dollars < need - kHalfCent) return void(record->curAmount += dollars);
    record->curAmount = 0.f;
    ++record->reachIndex;
    earned_ = true;
    dollars = std::max(0.f, dollars - need);
  }
}
float KittenWheelController::Needed() const {
  return std::max(0.f, RowAt(Record()->reachIndex).RechargeTarget - Record()->curAmount);
}
float KittenWheelController::Part() const {
  return HasTables() ? std::min(1.f, Record()->curAmount / RowAt(Record()->reachIndex).RechargeTarget) : 0;
}
std::string KittenWheelController::NeededText() const {
  return IAPController::Instance()->GetLocalizedPriceString(double(Needed()));
}
std::string KittenWheelController::PartText() const {
  auto& shop = *IAPController::Instance();
  return shop.WithCurrency(Format("{0:N2} / {1:N2}", shop.GetLocalizedPrice(double(*Record()->curAmount)),
                                  shop.GetLocalizedPrice(double(RowAt(Record()->reachIndex).RechargeTarget))));
}

bool KittenWheelController::HasNews() const {
  auto record = Record();
  return record->showIndex < record->reachIndex || record->curAmount > record->showAmount;
}
KittenWheelController::Step KittenWheelController::TakeNews() {
  auto record = Record();
  const float target = RowAt(record->showIndex).RechargeTarget, from = record->showAmount / target;
  if (record->showIndex < record->reachIndex) {
    ++record->showIndex;
    record->showAmount = 0.f;
    return {from, 1};
  }
  record->showAmount = *record->curAmount;
  return {from, record->showAmount / target};
}
int32_t KittenWheelController::ShownTurns() const { return std::max(0, Record()->showIndex - Record()->curIndex); }

// --- a turn

KittenWheelController::Turn KittenWheelController::Play() {
  if (!CanPlay()) return {};
  auto record = Record();
  Turn turn{Row()};
  const std::string number = std::to_string(record->curIndex + 1);
  if (!Currency::Get().Cost(ResourceId::Coin, turn.row.CostCoin,
                            {.reason = BiUtil::ItemChangeReason::LuckyCat, .data1 = number}))
    return {};
  turn.sector = DrawWeighted(turn.row.Weight);
  turn.coins = Prize(turn.row, size_t(turn.sector));
  ++record->curIndex;
  const ItemData prize{kCoinItem, turn.coins};
  turn.prize = Underway({prize});
  CommonUtils::AddRewards(
      {&prize, 1},
      {.reason = BiUtil::ItemChangeReason::LuckyCat, .data1 = number, .data2 = std::to_string(turn.sector)});
  BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatReward, turn.row.Id, turn.sector, Needed(), turn.row.CostCoin);
  BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatSpinClick, turn.row.Id, turn.row.CostCoin,
                        Prize(turn.row, kSectors - 1), "success");
  return turn;
}

// --- popups

void KittenWheelController::OnBack() {
  if (IsOpen()) ++levels_;
}
bool KittenWheelController::TryPop(bool fromLobbyTask, LobbyTurn turn) {
  if (!IsOpen()) return false;
  auto record = Record();
  const bool first = fromLobbyTask && !record->popuped, back = fromLobbyTask && levels_ >= 2 && !record->popedWithBack,
             paid = bought_ && (earned_ || record->popWithPurchaseCnt == 0);
  if ((!first && !back && !paid) || !Open(std::move(turn))) return false;
  if (first) {
    record->popuped = true;
    BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatFirstPop);
  }
  if (back) record->popedWithBack = true;
  if (paid) {
    record->popWithPurchaseCnt = 1;
    bought_ = earned_ = false;
  }
  BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatPage, record->curIndex + 1, "pop", Needed(), Row().CostCoin);
  return true;
}
