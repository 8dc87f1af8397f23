#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace MakeUp {
// config_makeup / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};
}  // namespace MakeUp

namespace ConfigHub::MakeUp {
// config_makeup / group
struct Group : ::ASMR::Group {};
}  // namespace ConfigHub::MakeUp

namespace MakeUp {
// config_makeup / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace MakeUp

namespace ConfigHub {
class MakeUpConfigManager : public ConfigModule<MakeUpConfigManager, 43, 41, ::MakeUp::Mapping,
                                                ::ConfigHub::MakeUp::Group, ::MakeUp::FreeCount> {};
}  // namespace ConfigHub

namespace MakeUpConfig {
class Model : public FreeCountModel<Model, ConfigHub::MakeUpConfigManager, MakeUp::Mapping, ConfigHub::MakeUp::Group,
                                    MakeUp::FreeCount> {};
}  // namespace MakeUpConfig
