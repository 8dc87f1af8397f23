#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace LuckyPack {
// config_luckypack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LuckyGroup = 0;
};

// config_luckypack / group
struct Group {
  int32_t Id = 0;
  int32_t LuckyPackGroup = 0;
  int32_t GroupId = 0;  // of the base rows of both copies
};

class LuckyPackConfigManager : public ConfigModule<LuckyPackConfigManager, 52, 50, Mapping, Group> {};
}  // namespace LuckyPack

namespace LuckyPackConfig {
class Model : public GroupModel<Model, LuckyPack::LuckyPackConfigManager, LuckyPack::Mapping,
                                &LuckyPack::Mapping::LuckyGroup, LuckyPack::Group, &LuckyPack::Group::LuckyPackGroup> {
};
}  // namespace LuckyPackConfig
