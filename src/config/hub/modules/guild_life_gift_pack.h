/*
 * Links a user group to rows of config_guildlifegiftpack in two steps: a mapping row names a
 * group, and the rows of that group name the shop group. The manager holds the table types, and
 * Model tells GroupModel which columns to join.
 */
#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace GuildLifeGiftPack {
// config_guildlifegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GuildLifeGroup = 0;
};

// config_guildlifegiftpack / guildlifegroup
struct GuildLifeGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GuildLiftGroupId = 0;  // GroupId of GuildLifeGiftPackShop
};

class GuildLifeGiftPackConfigManager
    : public ConfigModule<GuildLifeGiftPackConfigManager, 43, 41, Mapping, GuildLifeGroup> {};
}  // namespace GuildLifeGiftPack

namespace GuildLifeConfig {
// A mapping row with GuildLifeGroup 2 belongs with rows whose Group is 2.
class Model : public GroupModel<Model, GuildLifeGiftPack::GuildLifeGiftPackConfigManager, GuildLifeGiftPack::Mapping,
                                &GuildLifeGiftPack::Mapping::GuildLifeGroup, GuildLifeGiftPack::GuildLifeGroup,
                                &GuildLifeGiftPack::GuildLifeGroup::Group> {};
}  // namespace GuildLifeConfig
