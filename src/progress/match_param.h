#pragma once
#include <optional>
#include <vector>
#include "config/rows/game_system.h"
#include "config/rows/t_match.h"
#include "config/table.h"
#include "core/enums/match.h"
#include "core/fsm_state.h"
#include "engine/scene/math.h"

// One stage of a level that rewards quick collecting.
struct ComboData {
  int32_t id = 0;   // index, from 0
  int32_t cnt = 0;  // toys needed to complete it
  int32_t cd = 0;   // seconds allowed until the next toy
  int32_t rewardId = 0, rewardCnt = 0;
  bool useRight = false;  // true: the reward takes effect immediately; false: it is collected
};
std::vector<ComboData> StagesOf(const Combo& combo, bool useRight);

// How the toys of a level are arranged in layers.
namespace TMatchLevelRandomizer {
struct ShuffleData {
  TMatchLevelRandomizerEShuffleType ShuffleType = TMatchLevelRandomizerEShuffleType::Num;
  int32_t ShuffleNum = 0;
};
struct Param {
  int32_t LevelCfgId = 0;
  std::optional<int32_t> RandomSeed;  // for choosing and shuffling the toys
  ShuffleData shuffle;
  engine::Vec3 GridSize;  // size of a layer's cells
  bool RandomRotation = false;
};
}  // namespace TMatchLevelRandomizer

// Parameter for starting a triple-match level: ChangeState(FsmStateType::TripleMatch, param). "Try again" passes the
// same object again.
class FsmParamTMatch : public FsmParam {
 public:
  int32_t level = 0;
  TMatch::Layout layoutCfg;
  TMatchPlayType playType = TMatchPlayType::Normal;
  std::optional<std::vector<ComboData>> comboDatas;  // nullopt: no combos
  RowRef<UnknownElement> unknownElementCfg;          // null unless the level has mystery toys
  std::optional<TMatchLevelRandomizer::Param> randomizerData;
};
