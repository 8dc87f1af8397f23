#pragma once
#include <cstdint>
#include "config/hub/config_module.h"

namespace TMatchLevel {
// config_tmatchlevel / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelUserGroup = 0;  // of TMatch.Level
};
}  // namespace TMatchLevel

class TMatchLevelConfigManager : public ConfigModule<TMatchLevelConfigManager, 2, 3, TMatchLevel::Mapping> {};
