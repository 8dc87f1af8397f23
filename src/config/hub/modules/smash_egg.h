#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace SmashEgg {
// config_smashegg / mapping: only the first row is used.
struct Mapping : GroupMapping {};

class SmashEggConfigManager : public ConfigModule<SmashEggConfigManager, 38, 36, Mapping> {};
}  // namespace SmashEgg

namespace SmashEggConfig {
class Model
    : public GroupNumber<Model, SmashEgg::SmashEggConfigManager, SmashEgg::Mapping, &SmashEgg::Mapping::Group, 1> {
 public:
  int32_t GetGroup() { return Group(); }
};
}  // namespace SmashEggConfig
