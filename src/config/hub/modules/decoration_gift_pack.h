#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace DecorationGiftPack {
// config_decorationgiftpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_decorationgiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of PayReward
};
}  // namespace DecorationGiftPack

namespace ConfigHub {
class DecorationGiftPackConfigManager
    : public ConfigModule<DecorationGiftPackConfigManager, 37, 35, ::DecorationGiftPack::Mapping,
                          ::DecorationGiftPack::PackGroup> {};
}  // namespace ConfigHub

namespace DecorationGiftPackConfig {
class Model : public GroupModel<Model, ConfigHub::DecorationGiftPackConfigManager, DecorationGiftPack::Mapping,
                                &DecorationGiftPack::Mapping::Group, DecorationGiftPack::PackGroup,
                                &DecorationGiftPack::PackGroup::Group> {};
}  // namespace DecorationGiftPackConfig
