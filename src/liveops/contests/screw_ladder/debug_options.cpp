#include "core/debug_values.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

namespace {
template <int32_t count>
void Add() {
  auto& records = GetStorage<StorageScrewActivity>().screwWinStreak60;
  for (size_t i = 0; i < records.Count(); ++i) {
    auto record = records.At(i).second;
    record->winLevel = std::min(60, record->winLevel + count);
    record->maxLevel = std::max(*record->maxLevel, *record->winLevel);
  }
}
[[maybe_unused]] const bool ladder =
    AddDebugOptions("[活动]打钉子60连胜", {Press("ScrewWinStreak60_AddOne", "加1胜", 0, &Add<1>),
                                           Press("ScrewWinStreak60_AddTen", "加10胜", 0, &Add<10>),
                                           Press("ScrewWinStreak60_Clear", "清除存档", 0, [] {
                                             GetStorage<StorageScrewActivity>().screwWinStreak60.Clear();
                                             QuitApp();
                                           })});
}  // namespace
