#include "modes/screw/play/level_rows.h"

#include "config/feature_config_managers.h"
#include "core/launch_steps.h"
#include "engine/data/sort.h"
#include "modes/screw/play/statistics.h"
#include "storage/common.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

// The player's group is chosen once, by the player's id, which is known after the first login.
static const bool begun = RegisterLaunchStep("ScrewLevelGroup", [] {
  constexpr int32_t kGroups[] = {2, 3, 4, 1, 1, 1, 2, 2, 2, 2};  // by the last digit of the id
  auto& saved = GetStorage<StorageScrew>();
  if (saved.levelABGroup < 1 || saved.levelABGroup > 4)
    saved.levelABGroup = kGroups[*GetStorage<StorageCommon>().playerId % 10];
  CountScrewLogin();
});

ScrewLevelRow FindScrewLevel(int32_t index) {
  auto make = [](int32_t id, int32_t timed, int32_t seconds, int32_t difficulty) {
    return ScrewLevelRow{id, timed == 1 ? seconds : 0, difficulty};
  };
  auto tables = ScrewGameConfigManager::Instance();
  const auto& levels = tables->ScrewLevelsList();
  const auto count = int32_t(levels.size());
  if (index < 1) return {};
  if (index > count) {
    const auto& again = tables->ScrewLoopLevelsList();
    if (again.empty()) return {};
    auto& row = again[size_t(index - count - 1) % again.size()];
    return make(row.LevelId, row.IsTimeLevel, row.TimeLimit, row.Difficulty);
  }
  auto& row = levels[size_t(index) - 1];
  const int32_t group = GetStorage<StorageScrew>().levelABGroup;
  if (group == 1 && row.TestCLevelId)
    return make(row.TestCLevelId, row.TestCIsTimeLevel, row.TestCTimelimit, row.TestCDifficulty);
  if (group == 3 && row.TestALevelId)
    return make(row.TestALevelId, row.TestAIsTimeLevel, row.TestATimelimit, row.TestADifficulty);
  if (group == 4 && row.TestBLevelId)
    return make(row.TestBLevelId, row.TestBIsTimeLevel, row.TestBTimelimit, row.TestBDifficulty);
  return make(row.LevelId, row.IsTimeLevel, row.TimeLimit, row.Difficulty);
}

namespace {
int32_t LevelOf(const ScrewFeatureUnlockInfo& row) {
  return GetStorage<StorageScrew>().levelABGroup == 1 ? row.UnlockLevel : row.UnlockLevelTB;
}
}  // namespace
GameFeatureType ScrewFeatureOf(int32_t level) {
  for (auto& row : ScrewGameConfigManager::Instance()->ScrewFeatureUnlockInfoList())
    if (LevelOf(row) == level) return GameFeatureType(row.FeatureType);
  return GameFeatureType::None;
}
ScrewUnlock NextScrewUnlock(int32_t level, bool reached) {
  int32_t last = 1;
  auto rows = ScrewGameConfigManager::Instance()->ScrewFeatureUnlockInfoList();
  engine::StableSort(rows, [](auto& a, auto& b) { return LevelOf(a) < LevelOf(b); });
  for (auto& row : rows) {
    const int32_t at = LevelOf(row);
    if (level < at || (reached && level == at)) return {GameFeatureType(row.FeatureType), level - last, at - last};
    last = at;
  }
  return {};
}
