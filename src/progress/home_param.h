#pragma once
#include <functional>
#include <memory>
#include <vector>
#include "core/enums/match.h"
#include "core/fsm_state.h"
#include "core/item_data.h"

class TMatchLevelData;

// What a mode tells the home world when the player returns to it.
class FsmParamDecoration : public FsmParam {
 public:
  explicit FsmParamDecoration(FsmStateType from) : FromStateType(from) {}
  FsmStateType FromStateType;
  TMatchPlayType PlayType = TMatchPlayType::Normal;     // of a triple-match level
  std::shared_ptr<TMatchLevelData> lastMatchLevelData;  // none: no level was played
  std::vector<ItemData> lastFLGData;                    // won in a mini-game; unused: PendingReward pays it
  bool brief = false;                                   // away for a moment only: nobody advertises or offers
  std::function<void()> OnEnterFinish;                  // once, when the player is there
};

// The way home from every mode, also from one that could not be entered.
void GoHome(std::shared_ptr<FsmParamDecoration> param);
void GoHome(FsmStateType from);
