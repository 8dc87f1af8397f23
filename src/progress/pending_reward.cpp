#include "progress/pending_reward.h"

#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "items/rewards.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr char kItems[] = "ASMRResultData", kReason[] = "ASMRItemChangeReason", kDone[] = "ASMRResultExecuteLast";

std::vector<ItemData> Waiting() {
  auto& kept = Preferences::Get();
  if (kept.GetInt(kDone, 1) != 0) return {};
  JsonReader in(kept.GetText(kItems));
  return ReadRows<ItemData>(in);
}

}  // namespace

void PendingReward::Put(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason) {
  Pay();
  JsonWriter list, why;
  list.BeginArray();
  for (auto& item : items) WriteFields(&item, FieldsOf<ItemData>(), list);
  list.EndArray();
  WriteFields(&reason, FieldsOf<BiUtil::ItemChangeReasonArgs>(), why);
  auto& kept = Preferences::Get();
  kept.InTransaction([&] {
    kept.SetText(kItems, list.Text());
    kept.SetText(kReason, why.Text());
    kept.SetInt(kDone, 0);
  });
}

bool PendingReward::Waits() { return !Waiting().empty(); }
std::vector<ItemData> PendingReward::Pay() {
  auto items = Waiting();
  if (items.empty()) return {};
  auto& kept = Preferences::Get();
  BiUtil::ItemChangeReasonArgs reason;
  JsonReader why(kept.GetText(kReason));
  ReadFields(&reason, FieldsOf<BiUtil::ItemChangeReasonArgs>(), why);
  items = CommonUtils::AddRewards(items, reason);
  BookTogether([&] { kept.SetInt(kDone, 1); });
  return items;
}
