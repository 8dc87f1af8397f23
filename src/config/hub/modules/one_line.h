#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace OneLine {
// config_oneline / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};

// config_oneline / group
struct Group : ::ASMR::Group {};

// config_oneline / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace OneLine

namespace ConfigHub {
class OneLineConfigManager
    : public ConfigModule<OneLineConfigManager, 1, 1, ::OneLine::Mapping, ::OneLine::Group, ::OneLine::FreeCount> {};
}  // namespace ConfigHub

namespace OneLineConfig {
class Model : public FreeCountModel<Model, ConfigHub::OneLineConfigManager, OneLine::Mapping, OneLine::Group,
                                    OneLine::FreeCount> {};
}  // namespace OneLineConfig
