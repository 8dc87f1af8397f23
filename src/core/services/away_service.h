#pragma once
#include "core/enums/sdk.h"
#include "core/services/service.h"

// The player is about to leave the game for another app that it opened. Said before it happens: when he is back, the
// log tells why he was away.
class AwayService {
 public:
  virtual ~AwayService() = default;
  virtual void RegisterPauseReason(PauseReasonMask) {}
  virtual void SetUrlOpening() {}  // an address outside
};
using Away = Service<AwayService>;
