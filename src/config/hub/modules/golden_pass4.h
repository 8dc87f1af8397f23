/*
 * Gives config_goldenpass4 its own manager and group model while sharing the columns of
 * GoldenPassGroup. The empty derived structs still count as distinct types, so templates
 * instantiated with them stay separate from those of other passes.
 */
#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/golden_pass.h"

namespace GoldenPass4 {
// config_goldenpass4 / mapping: unused.
struct Mapping : GroupMapping {};
}  // namespace GoldenPass4

// config_goldenpass4 / goldenpass4group: unused.
struct GoldenPass4Group : GoldenPassGroup {};

namespace GoldenPass4 {
class GoldenPass4ConfigManager : public ConfigModule<GoldenPass4ConfigManager, 1, 1, Mapping, GoldenPass4Group> {};
}  // namespace GoldenPass4

namespace GoldenPass4Config {
// Group is inherited, so both pointers have the type of the base struct that declares it.
class Model : public GroupModel<Model, GoldenPass4::GoldenPass4ConfigManager, GoldenPass4::Mapping,
                                &GoldenPass4::Mapping::Group, GoldenPass4Group, &GoldenPass4Group::Group> {};
}  // namespace GoldenPass4Config
