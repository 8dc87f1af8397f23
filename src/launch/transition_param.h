#pragma once
#include <memory>
#include "core/fsm_state.h"

// Tells the Transition mode which mode follows it.
class FsmParamTransition : public FsmParam {
 public:
  FsmParamTransition(FsmStateType state, std::shared_ptr<FsmParam> param)
      : nextState(state), nextParam(std::move(param)) {}
  FsmStateType nextState;
  std::shared_ptr<FsmParam> nextParam;
};
