#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace DigTreasure {
// config_digtreasure / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;  // Id of DigTreasure.Group
};

// config_digtreasure / group
struct Group {
  int32_t Id = 0;
  int32_t ShopId = 0;
};

class DigTreasureConfigManager : public ConfigModule<DigTreasureConfigManager, 37, 35, Mapping, Group> {};
}  // namespace DigTreasure

namespace DigTreasureConfig {
class Model : public GroupModel<Model, DigTreasure::DigTreasureConfigManager, DigTreasure::Mapping,
                                &DigTreasure::Mapping::GiftGroup, DigTreasure::Group, &DigTreasure::Group::Id> {};
}  // namespace DigTreasureConfig
