#pragma once
#include "config/rows/t_match.h"
#include "core/fsm_state.h"

// Begins a duel: ChangeState(FsmStateType::PVP, param). Whom it is against, PVPActivityController knows.
class FsmParamPVP : public FsmParam {
 public:
  int32_t level = 0;
  TMatch::Layout layoutCfg;
  bool isRobot = false;
};
