#include "liveops/offers/piggy_bank/piggy_bank.h"

#include <algorithm>

#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/currency_service.h"
#include "economy/shop/shop_book.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "storage/event_races.h"

using namespace engine;

GAME_SYSTEM(PiggyBankController);

namespace {
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::PiggyBankRefresh); }
}  // namespace

bool PiggyBankController::AreTablesValid() const {
  return std::ranges::all_of(stages_.Rows(), [](auto& stage) {
    return stage.RandomValue.size() == 2 && stage.RandomValue[0] >= 0 && stage.RandomValue[0] <= stage.RandomValue[1] &&
           stage.LowerLimit > 0 && stage.UpLimit > stage.LowerLimit;
  });
}

Ref<StorageActivityPiggyBank> PiggyBankController::Record() const {
  return RecordIn(PiggyBankRecords(), [](auto&) {});
}
const PiggyBankBase* PiggyBankController::Stage() const {
  if (!HasTables()) return nullptr;
  auto stage = std::ranges::find(stages_.Rows(), Record()->id, &PiggyBankBase::Id);
  return stage == stages_.Rows().end() ? nullptr : &*stage;
}
bool PiggyBankController::IsOpen() const { return LiveEvent::IsOpen() && Stage() && !Record()->isFinish; }
bool PiggyBankController::InReward() const { return LiveEvent::InReward() && Stage() && !Record()->isFinish; }
int32_t PiggyBankController::Saved() const { return HasTables() ? *Record()->progress : 0; }
bool PiggyBankController::CanBuy() const { return Stage() && Saved() >= Stage()->LowerLimit; }
float PiggyBankController::Part() const { return Stage() ? float(Saved()) / float(Stage()->UpLimit) : 0; }

// Returns the size after the last one that was bought or, if the player has left one unbought since, the size before
// it.
const PiggyBankBase& PiggyBankController::Next() const {
  auto& rows = stages_.Rows();
  auto& history = HistoryData();
  const auto last = std::ranges::find(rows, history.piggyBankLast, &PiggyBankBase::Id);
  if (last == rows.end()) return rows.front();
  if (history.piggyBankLastBuy) return std::next(last) == rows.end() ? *last : *std::next(last);
  return last == rows.begin() ? *last : *std::prev(last);
}
void PiggyBankController::TryUnlock() {
  auto group = IAPModel::GetPiggyBankCfg();
  if (!group || !group->Show || !LiveEvent::IsOpen() || Record()->id != 0) return;
  const PiggyBankBase& stage = Next();
  if (Currency::Get().MainLevel() < stage.UnlockLevel) return;
  BiUtil::SendGameEvent(BiUtil::GameEventPiggyBankFirst);
  auto record = Record();
  record->id = stage.Id;
  record->progress = stage.InitValue;
  HistoryData().piggyBankLastBuy = false;
  NotifyRefresh();
}

void PiggyBankController::OnLevelWon(const PlayedLevel&) {
  if (!IsOpen()) return;
  auto& amount = Stage()->RandomValue;
  Add(Chance().Range(amount[0], amount[1] + 1));
}
void PiggyBankController::Add(int32_t coins) {
  if (!IsOpen()) return;
  const int32_t saved = Saved(),
                now = std::max(saved, int32_t(std::min<int64_t>(int64_t(saved) + coins, Stage()->UpLimit)));
  gained_ += now - saved;
  Record()->progress = now;
}

bool PiggyBankController::Sells(const Shop& row) const { return row.ShopType == int32_t(IAPShopType::PiggyBank); }
// Grants all coins in the piggy bank, including those won while the payment was under way.
void PiggyBankController::Book(const IAPSuccessEvent& sale) {
  auto record = Record();
  if (record->isFinish || !record->id) return;
  if (sale.goods.empty() && !CanBuy()) return;  // paid for an earlier piggy bank, for example on the web
  int32_t beyond = Saved();
  for (auto& item : sale.goods)
    if (item.id == kCoinItem) beyond -= item.cnt;
  if (beyond > 0) {
    const ItemData coins{kCoinItem, beyond};
    IAPController::GrantBesides(sale, {&coins, 1}, {.reason = BiUtil::ItemChangeReason::PiggyBank});
  }
  BiUtil::SendGameEvent(BiUtil::GameEventPiggyBankGet, Saved(), record->id);
  record->isFinish = true;
  HistoryData().piggyBankLastBuy = true;
  HistoryData().piggyBankLast = *record->id;
  NotifyRefresh();
}
