#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace GoldenPass {
// config_goldenpass / mapping: only the first row is used.
struct Mapping : GroupMapping {};
}  // namespace GoldenPass

// config_goldenpass / goldenpassgroup: used by all twelve passes.
struct GoldenPassGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // Id of the GoldenPassBase row
};

namespace GoldenPass {
class GoldenPassConfigManager : public ConfigModule<GoldenPassConfigManager, 1, 1, Mapping, GoldenPassGroup> {};
}  // namespace GoldenPass

namespace GoldenPassConfig {
class Model : public GroupModel<Model, GoldenPass::GoldenPassConfigManager, GoldenPass::Mapping,
                                &GoldenPass::Mapping::Group, GoldenPassGroup, &GoldenPassGroup::Group> {};
}  // namespace GoldenPassConfig
