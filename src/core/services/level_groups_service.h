#pragma once
#include <cstdint>
#include <string_view>
#include "core/services/service.h"

// Which levels of the triple match this player gets.
class LevelGroupsService {
 public:
  virtual ~LevelGroupsService() = default;
  // The folder of tables of the player's test group. Empty: the group has none of its own.
  virtual std::string_view TableFolder() const { return {}; }
  // By the player's segment.
  virtual int32_t LevelUserGroup() const { return 100; }
};
using LevelGroups = Service<LevelGroupsService>;
