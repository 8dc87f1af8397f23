/*
 * Keeps the resource counts in the save and announces their changes. AddRes and CostRes check the
 * amount, store the new count through SetRes, which raises the event for the screen, and then
 * report to statistics and tasks. Amount, Add and Cost take plain numbers, pass energy on to
 * EnergyModel and use the methods above for everything else.
 */
#include "economy/currency_model.h"

#include <algorithm>
#include <limits>

#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/tasks.h"
#include "economy/energy_model.h"
#include "items/res_util.h"
#include "progress/match_model.h"
#include "storage/currency.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(CurrencyModel);

namespace {

constexpr int64_t kMost = std::numeric_limits<int32_t>::max();

void ReportChange(ResourceId id, int32_t change, int32_t now, const BiUtil::ItemChangeReasonArgs& args) {
  BiUtil::SendItemChangeEvent(BiUtil::Item(ResUtil::ConvertResourceIdToBiItem(id)), change, now, args);
  GameTaskEvent task;
  // The sign of `change` selects the category, and the task gets the amount without it. Both
  // callers rule out 0.
  task.Category = change > 0 ? GameTaskCategory::GainResource : GameTaskCategory::CostResource;
  task.DicData[int32_t(id)] = std::abs(change);
  EventDispatcher::Instance().DispatchEvent(std::move(task));
}

}  // namespace

int32_t CurrencyModel::GetRes(ResourceId id) const {
  auto count = GetStorage<StorageCurrency>().userResourceDic.Get(int32_t(id));
  // A resource without an entry counts as 0, and asking for it doesn't create one.
  return count ? count->GetValue() : 0;
}
void CurrencyModel::SetRes(ResourceId id, int32_t amount) {
  GetStorage<StorageCurrency>().userResourceDic.GetOrAdd(int32_t(id))->SetValue(amount);
  EventDispatcher::Instance().DispatchEvent(ResChangeEvent{.CurrencyId = id});
}
void CurrencyModel::AddRes(ResourceId id, int32_t amount, const BiUtil::ItemChangeReasonArgs& args) {
  DebugUtil::Log("[CurrencyModel] AddRes {0} {1}", int32_t(id), amount);
  if (amount < 1) return;
  // Added in 64 bits, because 2,147,483,000 + 1,000 would overflow an int32_t. The count stops at
  // 2,147,483,647.
  SetRes(id, int32_t(std::min(int64_t(GetRes(id)) + amount, kMost)));
  if (id == ResourceId::MiniGameCoin) GetStorage<StorageGlobal>().totalMinigameCoin += amount;
  ReportChange(id, amount, GetRes(id), args);
}
bool CurrencyModel::CostRes(ResourceId id, int32_t amount, const BiUtil::ItemChangeReasonArgs& args) {
  DebugUtil::Log("[CurrencyModel] CostRes {0} {1}", int32_t(id), amount);
  // A negative amount would pass CanAford and then increase the count.
  if (amount < 1 || !CanAford(id, amount)) return false;
  SetRes(id, GetRes(id) - amount);
  // Comes after SetRes, so that the new count is reported.
  ReportChange(id, -amount, GetRes(id), args);
  return true;
}

int64_t CurrencyModel::Amount(int32_t resource) const {
  const auto id = ResourceId(resource);
  return id == ResourceId::Energy ? EnergyModel::Instance()->EnergyNumber() : GetRes(id);
}
void CurrencyModel::Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& args) {
  const auto id = ResourceId(resource);
  // Negative amounts become 0, which AddRes ignores.
  const auto count = int32_t(std::clamp<int64_t>(amount, 0, kMost));
  if (id == ResourceId::Energy)
    EnergyModel::Instance()->AddEnergy(count, args);
  else
    AddRes(id, count, args);
}
bool CurrencyModel::Cost(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& args) {
  const auto id = ResourceId(resource);
  // Refused rather than clamped, because clamping would take less than the price.
  if (amount > kMost) return false;
  return id == ResourceId::Energy ? EnergyModel::Instance()->CostEnergy(int32_t(amount), args)
                                  : CostRes(id, int32_t(amount), args);
}
int32_t CurrencyModel::MainLevel() const { return TMatchModel::GetMainLevel(); }
