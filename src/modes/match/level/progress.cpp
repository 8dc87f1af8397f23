#include "modes/match/level/progress.h"

#include <algorithm>
#include <string>

#include "config/t_match_config_manager.h"
#include "core/services/currency_service.h"
#include "economy/level_data.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

namespace {
constexpr int32_t kEnergy = 301;

}  // namespace

int32_t Progress::MainLevel() { return std::max<int32_t>(GetStorage<StorageTMatch>().mainLevel, 1); }
TMatch::Layout Progress::NextLayout() {
  auto tables = TMatchConfigManager::Instance();
  auto level = tables->GetLevel(MainLevel());
  auto layout = level ? tables->GetLayout(level->LevelId, level->LayoutId) : nullptr;
  return layout ? *layout : TMatch::Layout();
}
bool Progress::TakeLife(int32_t level) {
  return Currency::Get().Cost(kEnergy, 1,
                              {.reason = BiUtil::ItemChangeReason::PlayLevel, .data1 = std::to_string(level)});
}

static int32_t StarsOf(const TMatchLevelData& level) {
  const auto& global = TMatchConfigManager::Instance()->GlobalConfig();
  if (level.layoutCfg.LevelTimes <= 0) return 1;
  const float percent = std::min(level.LastTimes * 100 / float(level.layoutCfg.LevelTimes), 100.f);
  for (size_t i = 0; i < global.MatchLevelWinStartRate.size() && i < global.MatchLevelWinStartCnt.size(); ++i)
    if (percent <= float(global.MatchLevelWinStartRate[i])) return global.MatchLevelWinStartCnt[i];
  return 1;
}

void Progress::Win(TMatchLevelData& level, bool returnLife) {
  level.stars = StarsOf(level);
  auto& saved = GetStorage<StorageTMatch>();
  const int32_t won = MainLevel();
  TMatchConfigManager::Instance()->DeleteDynamicCfgCache(won);
  saved.mainLevel = won + 1;
  saved.mainLevelFailCnt = 0;
  saved.todayPassTimes = saved.todayPassTimes + 1;
  if (returnLife)
    Currency::Get().Add(kEnergy, 1,
                        {.reason = BiUtil::ItemChangeReason::EnergyPassLevel, .data1 = std::to_string(level.level)});
}
