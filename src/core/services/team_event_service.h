#pragma once
#include "core/services/service.h"

// The live event that a team plays together, for the window that asks whether the player really wants to leave the
// team.
class TeamEventService {
 public:
  virtual ~TeamEventService() = default;
  virtual bool IsCollecting() const { return false; }  // true: players who leave lose their share
};
using TeamEvent = Service<TeamEventService>;
