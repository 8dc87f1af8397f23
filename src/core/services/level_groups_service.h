#pragma once
#include <cstdint>
#include <string_view>
#include "core/services/service.h"

// Decides which levels of the triple match the player gets.
class LevelGroupsService {
 public:
  virtual ~LevelGroupsService() = default;
  // Folder with the tables of the player's test group; empty if the group has no tables of its own.
  virtual std::string_view TableFolder() const { return {}; }
  // The group of levels for the player's segment.
  virtual int32_t LevelUserGroup() const { return 100; }
};
using LevelGroups = Service<LevelGroupsService>;
