/*
 * Ties a user group to the island packs through config_islanddecorationpack. The mapping's
 * inherited Group column leads to a PackGroup row, whose GroupId then refers to the packs' own
 * tables.
 */
#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace IslandDecorationPack {
// config_islanddecorationpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_islanddecorationpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  // Key for the join with the mapping. GroupId belongs to another set of numbers, so mixing up the
  // two compiles but selects wrong rows.
  int32_t Group = 0;
  int32_t GroupId = 0;  // of both island packs
};
}  // namespace IslandDecorationPack

class IslandDecorationPackConfigManager
    : public ConfigModule<IslandDecorationPackConfigManager, 1, 1, IslandDecorationPack::Mapping,
                          IslandDecorationPack::PackGroup> {};

namespace IslandDecorationPackConfig {
class Model : public GroupModel<Model, IslandDecorationPackConfigManager, IslandDecorationPack::Mapping,
                                &IslandDecorationPack::Mapping::Group, IslandDecorationPack::PackGroup,
                                &IslandDecorationPack::PackGroup::Group> {};
}  // namespace IslandDecorationPackConfig
