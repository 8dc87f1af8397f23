#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/smash_egg.h"

namespace SmashEgg2 {
// config_smashegg2 / mapping: only the first row is used.
struct Mapping : ::SmashEgg::Mapping {};

class SmashEgg2ConfigManager : public ConfigModule<SmashEgg2ConfigManager, 48, 46, Mapping> {};
}  // namespace SmashEgg2

namespace SmashEgg2Config {
class Model
    : public GroupNumber<Model, SmashEgg2::SmashEgg2ConfigManager, SmashEgg2::Mapping, &SmashEgg2::Mapping::Group, 1> {
 public:
  int32_t GetGroup() { return Group(); }
};
}  // namespace SmashEgg2Config
