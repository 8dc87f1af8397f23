#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace LineDianDian {
// config_linediandian / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};

// config_linediandian / group
struct Group : ::ASMR::Group {};

// config_linediandian / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace LineDianDian

namespace ConfigHub {
class LineDianDianConfigManager : public ConfigModule<LineDianDianConfigManager, 38, 36, ::LineDianDian::Mapping,
                                                      ::LineDianDian::Group, ::LineDianDian::FreeCount> {};
}  // namespace ConfigHub

namespace LineDianDianConfigHub {
class Model : public FreeCountModel<Model, ConfigHub::LineDianDianConfigManager, LineDianDian::Mapping,
                                    LineDianDian::Group, LineDianDian::FreeCount> {};
}  // namespace LineDianDianConfigHub
