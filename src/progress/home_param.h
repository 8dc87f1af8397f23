#pragma once
#include <functional>
#include <memory>
#include <vector>
#include "core/enums/match.h"
#include "core/fsm_state.h"
#include "core/item_data.h"

class TMatchLevelData;

// Passed by a game mode to the home world when the player returns there.
class FsmParamDecoration : public FsmParam {
 public:
  explicit FsmParamDecoration(FsmStateType from) : FromStateType(from) {}
  FsmStateType FromStateType;
  TMatchPlayType PlayType = TMatchPlayType::Normal;     // of a triple-match level
  std::shared_ptr<TMatchLevelData> lastMatchLevelData;  // null: no level was played
  std::vector<ItemData> lastFLGData;                    // never read: PendingReward pays a mini-game's rewards
  bool brief = false;                                   // after a brief or failed mini-game visit: no ads or offers
  std::function<void()> OnEnterFinish;                  // called once, when the player has arrived
};

// Returns to the home world from any mode, including one that failed to start.
void GoHome(std::shared_ptr<FsmParamDecoration> param);
void GoHome(FsmStateType from);
