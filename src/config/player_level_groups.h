#pragma once
#include "core/services/level_groups_service.h"

// The levels that the test of levels and the hub give this player. The model of the triple match holds it; the save and
// the hub must be there before anybody asks.
class PlayerLevelGroups : public LevelGroupsService {
 public:
  std::string_view TableFolder() const override;  // the same for the whole run, once the player is in a group
  int32_t LevelUserGroup() const override;

 private:
  mutable std::string_view folder_;
  mutable bool found_ = false;
  Service<LevelGroupsService> service_{this};
};
