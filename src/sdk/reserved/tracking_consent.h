#pragma once
#include "core/enums/sdk.h"
#include "core/manager.h"
#include "engine/object/task.h"

// Apple's devices ask the player whether other apps may learn what he does here.
class iOSATTManager : public Manager<iOSATTManager> {
 public:
  using NeedTrackingType = iOSATTManagerNeedTrackingType;
  void AutoTracking();  // asks him, unless that is forbidden or needless
  NeedTrackingType GetNeedTrackingAuthorizationType() const;
  void SetForbidAutoModeState(bool forbidden);
  engine::Task<> RequestATTState();  // what the resource server says about the question
  void OnATTAccepted();
  void OnATTRefused();
};
