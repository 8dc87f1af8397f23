#pragma once
#include "config/rows/t_match.h"
#include "core/fsm_state.h"

// Starts a duel: ChangeState(FsmStateType::PVP, param). The opponent is PVPActivityController::Opponent().
class FsmParamPVP : public FsmParam {
 public:
  int32_t level = 0;
  TMatch::Layout layoutCfg;
  bool isRobot = false;
};
