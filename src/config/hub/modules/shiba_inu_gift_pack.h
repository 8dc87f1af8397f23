#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace ShibaInuGiftPack {
// config_shibainugiftpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_shibainugiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // Id of ShibaInuGiftPack
};
}  // namespace ShibaInuGiftPack

class ShibaInuGiftPackConfigManager
    : public ConfigModule<ShibaInuGiftPackConfigManager, 1, 1, ShibaInuGiftPack::Mapping, ShibaInuGiftPack::PackGroup> {
};

namespace ShibaInuGiftPackConfig {
class Model : public GroupModel<Model, ShibaInuGiftPackConfigManager, ShibaInuGiftPack::Mapping,
                                &ShibaInuGiftPack::Mapping::Group, ShibaInuGiftPack::PackGroup,
                                &ShibaInuGiftPack::PackGroup::Group> {};
}  // namespace ShibaInuGiftPackConfig
