#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace MiniCooking {
// config_minicooking / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};

// config_minicooking / group
struct Group : ::ASMR::Group {};

// config_minicooking / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace MiniCooking

namespace ConfigHub {
class MiniCookingConfigManager : public ConfigModule<MiniCookingConfigManager, 47, 45, ::MiniCooking::Mapping,
                                                     ::MiniCooking::Group, ::MiniCooking::FreeCount> {};
}  // namespace ConfigHub

namespace MiniCookingConfig {
class Model : public FreeCountModel<Model, ConfigHub::MiniCookingConfigManager, MiniCooking::Mapping,
                                    MiniCooking::Group, MiniCooking::FreeCount> {};
}  // namespace MiniCookingConfig
