/*
 * Sets up the config_goldenpass3 tables as a config module and puts a group model on top. Both row
 * types only inherit their columns, so a change to GroupMapping or GoldenPassGroup changes this
 * module too.
 */
#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/golden_pass.h"

namespace GoldenPass3 {
// config_goldenpass3 / mapping: unused.
struct Mapping : GroupMapping {};
}  // namespace GoldenPass3

// config_goldenpass3 / goldenpass3group: unused.
struct GoldenPass3Group : GoldenPassGroup {};

namespace GoldenPass3 {
class GoldenPass3ConfigManager : public ConfigModule<GoldenPass3ConfigManager, 1, 1, Mapping, GoldenPass3Group> {};
}  // namespace GoldenPass3

namespace GoldenPass3Config {
// The two member pointers pair the mapping's group column with the same column of the rows.
class Model : public GroupModel<Model, GoldenPass3::GoldenPass3ConfigManager, GoldenPass3::Mapping,
                                &GoldenPass3::Mapping::Group, GoldenPass3Group, &GoldenPass3Group::Group> {};
}  // namespace GoldenPass3Config
