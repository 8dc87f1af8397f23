#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace ASMR {
// config_asmr / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
  int32_t FreeGroup = 0;
};

// config_asmr / group
struct Group {
  int32_t Id = 0;
  int32_t LevelGroup = 0;
  bool Show = false;  // the game is offered
};

// config_asmr / freecount
struct FreeCount {
  int32_t Id = 0;
  int32_t FreeGroup = 0;
  int32_t Count = 0;  // free replays a day
};
}  // namespace ASMR

class ASMRConfigManager : public ConfigModule<ASMRConfigManager, 1, 1, ASMR::Mapping, ASMR::Group, ASMR::FreeCount> {};

namespace ASMRConfig {
class Model : public FreeCountModel<Model, ASMRConfigManager, ASMR::Mapping, ASMR::Group, ASMR::FreeCount> {};
}  // namespace ASMRConfig
