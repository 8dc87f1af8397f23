#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace ASMR {
// config_asmr / mapping: only the first row is used.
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
  bool Show = false;  // true: the player gets the game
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
