#pragma once
#include "core/enums/sdk.h"
#include "core/services/service.h"

// The player is about to leave the game for another app that it opened. Said before it happens, so that his return is
// no new visit.
class AwayService {
 public:
  virtual ~AwayService() = default;
  virtual void RegisterPauseReason(PauseReasonMask) {}
  virtual void SetUrlOpening() {}  // an address outside
};
using Away = Service<AwayService>;
