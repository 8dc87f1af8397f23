#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace HappyFood {
// config_happyfood / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t HappyFoodGroup = 0;
};
}  // namespace HappyFood

// config_happyfood / happyfoodgroup
struct HappyFoodGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GiftPackId = 0;
};

namespace HappyFood {
class HappyFoodConfigManager : public ConfigModule<HappyFoodConfigManager, 27, 25, Mapping, HappyFoodGroup> {};
}  // namespace HappyFood

namespace HappyFoodConfig {
class Model : public GroupModel<Model, HappyFood::HappyFoodConfigManager, HappyFood::Mapping,
                                &HappyFood::Mapping::HappyFoodGroup, HappyFoodGroup, &HappyFoodGroup::Group> {};
}  // namespace HappyFoodConfig
