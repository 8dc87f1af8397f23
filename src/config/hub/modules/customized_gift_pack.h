#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace CustomizedGiftPack {
// config_customizedgiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftPackGroup = 0;
};

// config_customizedgiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t GiftPackGroup = 0;
  int32_t GroupId = 0;  // of the CustomizedGiftPack rows
};
}  // namespace CustomizedGiftPack

class CustomizedGiftPackConfigManager : public ConfigModule<CustomizedGiftPackConfigManager, 37, 35,
                                                            CustomizedGiftPack::Mapping, CustomizedGiftPack::Group> {};

namespace CustomizedGiftPackConfig {
class Model : public GroupModel<Model, CustomizedGiftPackConfigManager, CustomizedGiftPack::Mapping,
                                &CustomizedGiftPack::Mapping::GiftPackGroup, CustomizedGiftPack::Group,
                                &CustomizedGiftPack::Group::GiftPackGroup> {};
}  // namespace CustomizedGiftPackConfig
