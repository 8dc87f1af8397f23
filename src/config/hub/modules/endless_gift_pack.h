#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace EndlessGiftPack {
// config_endlessgiftpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_endlessgiftpack / packgroup: used by all four copies of the event.
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of the reward rows
};

class EndlessGiftPackConfigManager : public ConfigModule<EndlessGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace EndlessGiftPack

namespace EndlessGiftPackConfig {
class Model : public GroupModel<Model, EndlessGiftPack::EndlessGiftPackConfigManager, EndlessGiftPack::Mapping,
                                &EndlessGiftPack::Mapping::Group, EndlessGiftPack::PackGroup,
                                &EndlessGiftPack::PackGroup::Group> {};
}  // namespace EndlessGiftPackConfig
