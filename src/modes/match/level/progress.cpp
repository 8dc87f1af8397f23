#include "modes/match/level/progress.h"

#include <algorithm>
#include <string>

#include "analytics/bi_util.h"
#include "config/t_match_config_manager.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/evaluation_model.h"
#include "progress/level_data.h"
#include "progress/match_model.h"

int32_t Progress::MainLevel() { return TMatchModel::GetMainLevel(); }
TMatch::Layout Progress::NextLayout() { return EvaluationSystemModel::Instance()->GetCurrentLevelLayout(); }
bool Progress::TakeLife(int32_t level) {
  const bool free = EnergyModel::Instance()->IsEnergyUnlimited();
  const bool taken = Currency::Get().Cost(
      ResourceId::Energy, 1, {.reason = BiUtil::ItemChangeReason::PlayLevel, .data1 = std::to_string(level)});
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
  DynamicModel::Instance()->Win();
  EvaluationSystemModel::Instance()->Win(level.stars);
  TMatchModel::Instance()->MainLevelFinish();
  if (returnLife)
    Currency::Get().Add(ResourceId::Energy, 1,
                        {.reason = BiUtil::ItemChangeReason::EnergyPassLevel, .data1 = std::to_string(level.level)});
}
