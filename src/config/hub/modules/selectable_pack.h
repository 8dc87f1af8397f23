#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace SelectablePack {
// config_selectablepack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_selectablepack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of SelectablePackReward
};

class SelectablePackConfigManager : public ConfigModule<SelectablePackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace SelectablePack

namespace SelectablePackConfig {
class Model
    : public GroupModel<Model, SelectablePack::SelectablePackConfigManager, SelectablePack::Mapping,
                        &SelectablePack::Mapping::Group, SelectablePack::PackGroup, &SelectablePack::PackGroup::Group> {
};
}  // namespace SelectablePackConfig
