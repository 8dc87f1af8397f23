#pragma once
#include "core/enums/sdk.h"
#include "core/manager.h"
#include "engine/object/task.h"

// On Apple's devices, players are asked whether the app may track them.
class iOSATTManager : public Manager<iOSATTManager> {
 public:
  using NeedTrackingType = iOSATTManagerNeedTrackingType;
  void AutoTracking();  // asks, unless that is disabled or unnecessary
  NeedTrackingType GetNeedTrackingAuthorizationType() const;
  void SetForbidAutoModeState(bool forbidden);
  engine::Task<> RequestATTState();  // gets the resource server's settings for the question
  void OnATTAccepted();
  void OnATTRefused();
};
