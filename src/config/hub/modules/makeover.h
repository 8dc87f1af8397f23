/*
 * Declares the config_makeover tables and a model that joins Mapping and Group on LevelGroup.
 * Level isn't an argument of GroupModel, so the model keeps its places in a map of its own.
 */
#pragma once
#include <cstdint>
#include <map>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace Makeover {
// config_makeover / mapping: unused.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
};

// config_makeover / level: unused.
struct Level {
  int32_t LevelGroup = 0;
  int32_t MapLevel = 0;
  int32_t MakeoverLevel = 0;
};

// config_makeover / group: unused.
struct Group {
  int32_t LevelGroup = 0;
  int32_t MaxGiveUpTimes = 0;
};
}  // namespace Makeover

class MakeoverConfigManager
    : public ConfigModule<MakeoverConfigManager, 1, 1, Makeover::Mapping, Makeover::Level, Makeover::Group> {};

namespace MakeoverConfig {
class Model : public GroupModel<Model, MakeoverConfigManager, Makeover::Mapping, &Makeover::Mapping::LevelGroup,
                                Makeover::Group, &Makeover::Group::LevelGroup> {
 public:
  // CheckInit has to come before the map is read. The result is a reference to the member, so
  // later changes to the map show through it.
  const std::map<int32_t, int32_t>& Levels() {  // place on the map -> level
    CheckInit();
    return levels_;
  }

 private:
  void LoadUserGroup() override;
  // Ordered by place, with one level for each place.
  std::map<int32_t, int32_t> levels_;
};
}  // namespace MakeoverConfig
