#pragma once
#include "core/enums/sdk.h"
#include "core/services/service.h"

// Call this before the game opens another app, so that the log says why the player was away.
class AwayService {
 public:
  virtual ~AwayService() = default;
  virtual void RegisterPauseReason(PauseReasonMask) {}
  virtual void SetUrlOpening() {}  // a web page is about to open
};
using Away = Service<AwayService>;
