#include "progress/pending_reward.h"

#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "items/rewards.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr char kItems[] = "ASMRResultData", kReason[] = "ASMRItemChangeReason", kDone[] = "ASMRResultExecuteLast";

std::vector<ItemData> Waiting() {
  auto& preferences = Preferences::Get();
  if (preferences.GetInt(kDone, 1) != 0) return {};
  JsonReader in(preferences.GetText(kItems));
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
  auto& preferences = Preferences::Get();
  preferences.InTransaction([&] {
    preferences.SetText(kItems, list.Text());
    preferences.SetText(kReason, why.Text());
    preferences.SetInt(kDone, 0);
  });
}

bool PendingReward::Waits() { return !Waiting().empty(); }
std::vector<ItemData> PendingReward::Pay() {
  auto items = Waiting();
  if (items.empty()) return {};
  auto& preferences = Preferences::Get();
  BiUtil::ItemChangeReasonArgs reason;
  JsonReader why(preferences.GetText(kReason));
  ReadFields(&reason, FieldsOf<BiUtil::ItemChangeReasonArgs>(), why);
  items = CommonUtils::AddRewards(items, reason);
  BookTogether([&] { preferences.SetInt(kDone, 1); });
  return items;
}
