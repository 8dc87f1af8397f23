#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace Dynamic {
// config_dynamic / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t DynamicGroup = 0;
};

// config_dynamic / group
struct Group {
  int32_t Id = 0;
  int32_t DynamicGroup = 0;
  int32_t NotPayDay = 0;  // days without a purchase after which demon levels can get easier
};
}  // namespace Dynamic

namespace ConfigHub {
class DynamicConfigManager : public ConfigModule<DynamicConfigManager, 1, 1, ::Dynamic::Mapping, ::Dynamic::Group> {};
}  // namespace ConfigHub

namespace DynamicConfig {
class Model : public GroupModel<Model, ConfigHub::DynamicConfigManager, Dynamic::Mapping,
                                &Dynamic::Mapping::DynamicGroup, Dynamic::Group, &Dynamic::Group::DynamicGroup> {};
}  // namespace DynamicConfig
