#include "modes/match/level/progress.h"

#include <algorithm>
#include <string>

#include "analytics/bi_util.h"
#include "config/t_match_config_manager.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "economy/level_data.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/evaluation_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

namespace {
constexpr int32_t kEnergy = 301;
}  // namespace

int32_t Progress::MainLevel() { return std::max<int32_t>(GetStorage<StorageTMatch>().mainLevel, 1); }
TMatch::Layout Progress::NextLayout() { return EvaluationSystemModel::Instance()->GetCurrentLevelLayout(); }
bool Progress::TakeLife(int32_t level) {
  const bool free = EnergyModel::Instance()->IsEnergyUnlimited();
  const bool taken =
      Currency::Get().Cost(kEnergy, 1, {.reason = BiUtil::ItemChangeReason::PlayLevel, .data1 = std::to_string(level)});
  return taken && !free;
}

static int32_t StarsOf(const TMatchLevelData& level) {
  const auto& global = TMatchConfigManager::Instance()->GlobalConfig();
  if (level.layoutCfg.LevelTimes <= 0) return 1;
  const float percent = std::min(level.LastTimes * 100 / float(level.layoutCfg.LevelTimes), 100.f);
  for (size_t i = 0; i < global.MatchLevelWinStartRate.size() && i < global.MatchLevelWinStartCnt.size(); ++i)
    if (percent <= float(global.MatchLevelWinStartRate[i])) return global.MatchLevelWinStartCnt[i];
  return 1;
}

// The latest ten of each difficulty: whether they were won at the first try.
static void RecordFirstPass() {
  auto& saved = GetStorage<StorageTMatch>();
  StorageList<bool>* lists[] = {&saved.noramlFirstPass, &saved.hardFirstPass, &saved.demonFirstPass};
  const int32_t mark = TMatchConfigManager::Instance()->GetDifficulty(Progress::MainLevel());
  if (mark < 1 || mark > 3) return;
  auto& list = *lists[mark - 1];
  list.Add(saved.mainLevelFailCnt < 2);
  if (list.Count() > 10) list.RemoveAt(0);
}
static void Track(int32_t level) {
  BiUtil::SendGameWinEvent(level);
  constexpr std::pair<int32_t, const char*> kMarks[] = {
      {10, "GAME_EVENT_PASS_LV10_NEW"}, {20, "GAME_EVENT_PASS_LV20_NEW"}, {30, "GAME_EVENT_PASS_LV30_NEW"},
      {40, "GAME_EVENT_PASS_LV40"},     {50, "GAME_EVENT_PASS_LV50_NEW"}, {70, "GAME_EVENT_PASS_LV70_NEW"},
      {100, "GAME_EVENT_PASS_LV100"},   {150, "GAME_EVENT_PASS_LV150"},   {200, "GAME_EVENT_PASS_LV200"},
      {300, "GAME_EVENT_PASS_LV300"}};
  for (auto [at, name] : kMarks)
    if (at == level) Analytics::Get().OnThirdPartyTracking(name);
}
void Progress::Win(TMatchLevelData& level, bool returnLife) {
  Track(level.level);
  level.stars = StarsOf(level);
  auto& saved = GetStorage<StorageTMatch>();
  const int32_t won = MainLevel();
  DynamicModel::Instance()->Win();
  EvaluationSystemModel::Instance()->Win(level.stars);
  RecordFirstPass();
  TMatchConfigManager::Instance()->DeleteDynamicCfgCache(won);
  saved.mainLevel = won + 1;
  saved.mainLevelFailCnt = 0;
  saved.todayPassTimes = saved.todayPassTimes + 1;
  if (returnLife)
    Currency::Get().Add(kEnergy, 1,
                        {.reason = BiUtil::ItemChangeReason::EnergyPassLevel, .data1 = std::to_string(level.level)});
}
