#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace Plot {
// config_plot / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
};

// config_plot / group
struct Group : ::ASMR::Group {};
}  // namespace Plot

namespace ConfigHub {
class PlotConfigManager : public ConfigModule<PlotConfigManager, 60, 60, ::Plot::Mapping, ::Plot::Group> {};
}  // namespace ConfigHub

namespace PlotConfig {
class Model : public GroupModel<Model, ConfigHub::PlotConfigManager, Plot::Mapping, &Plot::Mapping::LevelGroup,
                                Plot::Group, &Plot::Group::LevelGroup> {};
}  // namespace PlotConfig
