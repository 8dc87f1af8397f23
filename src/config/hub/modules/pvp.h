#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace PVP {
// config_pvp / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ShowGroup = 0;
};

// config_pvp / group
struct Group {
  int32_t Id = 0;
  int32_t ShowGroup = 0;
  bool Show = false;  // true: the player gets the duel
};
}  // namespace PVP

namespace ConfigHub {
class PVPConfigManager : public ConfigModule<PVPConfigManager, 1, 1, ::PVP::Mapping, ::PVP::Group> {};
}  // namespace ConfigHub

namespace PVPUserGroupConfig {
class Model : public GroupModel<Model, ConfigHub::PVPConfigManager, PVP::Mapping, &PVP::Mapping::ShowGroup, PVP::Group,
                                &PVP::Group::ShowGroup> {};
}  // namespace PVPUserGroupConfig
