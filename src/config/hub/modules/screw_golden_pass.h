#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace ScrewGoldenPass {
// config_screwgoldenpass / mapping: only the first row is used.
struct Mapping : GroupMapping {};
}  // namespace ScrewGoldenPass

// config_screwgoldenpass / screwgoldenpassgroup
struct ScrewGoldenPassGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // Id of the ScrewGoldenPassBase row
};

namespace ScrewGoldenPass {
class ScrewGoldenPassConfigManager
    : public ConfigModule<ScrewGoldenPassConfigManager, 1, 1, Mapping, ScrewGoldenPassGroup> {};
}  // namespace ScrewGoldenPass

namespace ScrewGoldenPassConfig {
class Model : public GroupModel<Model, ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewGoldenPass::Mapping,
                                &ScrewGoldenPass::Mapping::Group, ScrewGoldenPassGroup, &ScrewGoldenPassGroup::Group> {
};
}  // namespace ScrewGoldenPassConfig
