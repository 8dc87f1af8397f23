#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/golden_pass.h"

namespace GoldenPass2 {
// config_goldenpass2 / mapping: unused.
struct Mapping : GroupMapping {};
}  // namespace GoldenPass2

// config_goldenpass2 / goldenpass2group: unused.
struct GoldenPass2Group : GoldenPassGroup {};

namespace GoldenPass2 {
class GoldenPass2ConfigManager : public ConfigModule<GoldenPass2ConfigManager, 1, 1, Mapping, GoldenPass2Group> {};
}  // namespace GoldenPass2

namespace GoldenPass2Config {
class Model : public GroupModel<Model, GoldenPass2::GoldenPass2ConfigManager, GoldenPass2::Mapping,
                                &GoldenPass2::Mapping::Group, GoldenPass2Group, &GoldenPass2Group::Group> {};
}  // namespace GoldenPass2Config
