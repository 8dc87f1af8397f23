#pragma once
#include <cstdint>
#include "config/hub/config_module.h"

namespace ScrewLiveGiftPack {
// config_screwlivegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};
}  // namespace ScrewLiveGiftPack

// config_screwlivegiftpack / livegiftgroup
struct LiveGiftGroup {
  int32_t Id = 0;
  int32_t LiveGIftGroup = 0;
  int32_t LiveGiftId = 0;  // a ScrewLiveGiftPackBase
};

namespace ScrewLiveGiftPack {
class ScrewLiveGiftPackConfigManager
    : public ConfigModule<ScrewLiveGiftPackConfigManager, 1, 1, Mapping, LiveGiftGroup> {};
}  // namespace ScrewLiveGiftPack
