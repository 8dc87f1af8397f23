#include "modes/match/difficulty/layer_drop_model.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "modes/match/level/progress.h"
#include "progress/match_param.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(LayerDropModel);

namespace {
constexpr Vec3 kCell{1.05f, 0.95f, 1.05f};
int32_t ByDifficulty(TMatchDifficulty difficulty, int32_t normal, int32_t hard, int32_t demon) {
  return difficulty == TMatchDifficulty::Demon ? demon : difficulty == TMatchDifficulty::Hard ? hard : normal;
}
}  // namespace

bool LayerDropModel::IsOpen() const {
  const auto& range = GameSystemConfigManager::Instance()->GlobalConfig().LayerDropLevelRange;
  const int32_t level = Progress::MainLevel();
  return TMatchConfigManager::Instance()->GlobalConfig().NewLayerDropOpen && range.size() > 1 && level >= range[0] &&
         level <= range[1];
}
void LayerDropModel::TryToUseNewLayerDrop(FsmParamTMatch& param) {
  ShuffleNumber = 0;
  if (!IsOpen()) return;
  ShuffleNumber = GetShuffleNumber();
  Log(Format("新关卡掉落机制====> level {0}: goals lie {1} deep", Progress::MainLevel(), ShuffleNumber));
  param.randomizerData = TMatchLevelRandomizer::Param{
      Progress::MainLevel(), 1, {TMatchLevelRandomizerEShuffleType::Num, ShuffleNumber}, kCell, true};
}
// Depends on how many of the latest five levels of that difficulty were won at the first try.
int32_t LayerDropModel::AdjustByWins(TMatchDifficulty difficulty) const {
  auto& saved = GetStorage<StorageTMatch>();
  const auto& wins = difficulty == TMatchDifficulty::Demon  ? saved.demonFirstPass
                     : difficulty == TMatchDifficulty::Hard ? saved.hardFirstPass
                                                            : saved.noramlFirstPass;
  const auto& adjust = GameSystemConfigManager::Instance()->GlobalConfig().LayerDropWinRateAdjust;
  const size_t taken = std::min<size_t>(wins.Count(), 5);
  if (!taken || adjust.size() < 5) return 0;
  int32_t won = 0;
  for (size_t i = wins.Count() - taken; i < wins.Count(); ++i) won += wins[i];
  const float rate = float(won) / float(taken);
  return adjust[rate >= 0.8f ? 0 : rate >= 0.6f ? 1 : rate >= 0.4f ? 2 : rate >= 0.2f ? 3 : 4];
}
int32_t LayerDropModel::GetShuffleNumber() const {
  auto tables = GameSystemConfigManager::Instance();
  const auto& global = tables->GlobalConfig();
  const auto difficulty = TMatchDifficulty(TMatchConfigManager::Instance()->GetDifficulty(Progress::MainLevel()));
  const int32_t base = ByDifficulty(difficulty, global.LayerDropShuffle1, global.LayerDropShuffle2,
                                    global.LayerDropShuffle3),
                forWins = AdjustByWins(difficulty);
  const auto& rows = tables->LayerDropAdjustNumList();
  const int32_t attempt = GetStorage<StorageTMatch>().mainLevelFailCnt + 1;
  auto row = std::ranges::find(rows, attempt, &LayerDropAdjustNum::EnterTime);
  int32_t forAttempt = 0;
  if (!rows.empty()) {
    const auto& used = row == rows.end() ? rows.back() : *row;
    forAttempt = ByDifficulty(difficulty, used.Normal, used.Hard, used.Demon);
  }
  Log(Format("新关卡掉落机制====> base {0}, {1} for the latest wins, minus {2} for attempt {3}", base, forWins,
             forAttempt, attempt));
  const int32_t value = base + forWins - forAttempt;
  const auto& range = global.LayerDropShuffleRange;
  return range.size() > 1 ? std::clamp(value, range[0], std::max(range[0], range[1])) : value;
}
