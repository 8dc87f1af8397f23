#pragma once
#include "core/services/service.h"

// What the player's team does together, as far as those have to know it who ask whether he really leaves.
class TeamEventService {
 public:
  virtual ~TeamEventService() = default;
  virtual bool IsCollecting() const { return false; }  // who leaves has lost his part in it
};
using TeamEvent = Service<TeamEventService>;
