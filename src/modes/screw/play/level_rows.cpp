#include "modes/screw/play/level_rows.h"

#include "config/feature_config_managers.h"
#include "core/launch_steps.h"
#include "storage/common.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

// Drawn once, from the player's id, which is known after his first login.
static const bool drawn = RegisterLaunchStep("ScrewLevelGroup", [] {
  constexpr int32_t kGroups[] = {2, 3, 4, 1, 1, 1, 2, 2, 2, 2};  // by the last digit
  auto& saved = GetStorage<StorageScrew>();
  if (saved.levelABGroup < 1 || saved.levelABGroup > 4)
    saved.levelABGroup = kGroups[*GetStorage<StorageCommon>().playerId % 10];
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
