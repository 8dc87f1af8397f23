#pragma once
#include <cstdint>
#include "config/hub/config_module.h"

namespace ScrewOnePlusOneGiftPack {
// config_screwoneplusonegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};

// config_screwoneplusonegiftpack / packgroup: rows for groups 100 and 500 are needed.
struct PackGroup {
  int32_t Id = 0;
  int32_t GiftGroup = 0;
  int32_t GiftId = 0;  // a ScrewOnePlusOneGiftPackGiftPack
};

class ScrewOnePlusOneGiftPackConfigManager
    : public ConfigModule<ScrewOnePlusOneGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace ScrewOnePlusOneGiftPack
