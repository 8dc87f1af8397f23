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
  int32_t id = 0;   // its place, from 0
  int32_t cnt = 0;  // toys that complete it
  int32_t cd = 0;   // seconds for the next toy
  int32_t rewardId = 0, rewardCnt = 0;
  bool useRight = false;  // the reward works at once, else it is gathered
};
std::vector<ComboData> StagesOf(const Combo& combo, bool useRight);

// How the toys of a level are put in layers.
namespace TMatchLevelRandomizer {
struct ShuffleData {
  TMatchLevelRandomizerEShuffleType ShuffleType = TMatchLevelRandomizerEShuffleType::Num;
  int32_t ShuffleNum = 0;
};
struct Param {
  int32_t LevelCfgId = 0;
  std::optional<int32_t> RandomSeed;  // of what is drawn and how it is shuffled
  ShuffleData shuffle;
  engine::Vec3 GridSize;  // of a layer's cells
  bool RandomRotation = false;
};
}  // namespace TMatchLevelRandomizer

// Starts a level of the triple match: ChangeState(FsmStateType::TripleMatch, param). "Try again" uses it once more.
class FsmParamTMatch : public FsmParam {
 public:
  int32_t level = 0;
  TMatch::Layout layoutCfg;
  TMatchPlayType playType = TMatchPlayType::Normal;
  std::optional<std::vector<ComboData>> comboDatas;  // none: no combos
  RowRef<UnknownElement> unknownElementCfg;          // of levels with mystery toys
  std::optional<TMatchLevelRandomizer::Param> randomizerData;
};
