#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace Pipe {
// config_pipe / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};

// config_pipe / group
struct Group : ::ASMR::Group {};

// config_pipe / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace Pipe

namespace ConfigHub {
class PipeConfigManager
    : public ConfigModule<PipeConfigManager, 37, 35, ::Pipe::Mapping, ::Pipe::Group, ::Pipe::FreeCount> {};
}  // namespace ConfigHub

namespace PipeConfig {
class Model : public FreeCountModel<Model, ConfigHub::PipeConfigManager, Pipe::Mapping, Pipe::Group, Pipe::FreeCount> {
};
}  // namespace PipeConfig
