#pragma once
#include "core/services/level_groups_service.h"

// Tells which levels this player gets, according to the A/B test of levels and to the hub. Owned by the model of the
// triple match. The save and the hub must be ready before the first call.
class PlayerLevelGroups : public LevelGroupsService {
 public:
  std::string_view TableFolder() const override;  // doesn't change during a run once the player is in a test group
  int32_t LevelUserGroup() const override;

 private:
  mutable std::string_view folder_;
  mutable bool found_ = false;
  Service<LevelGroupsService> service_{this};
};
