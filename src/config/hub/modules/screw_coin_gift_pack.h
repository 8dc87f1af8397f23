#pragma once
#include <cstdint>
#include "config/hub/config_module.h"

namespace ScrewCoinGiftPack {
// config_screwcoingiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};
}  // namespace ScrewCoinGiftPack

// config_screwcoingiftpack / coingiftgroup
struct CoinGiftGroup {
  int32_t Id = 0;
  int32_t CoinGIftGroup = 0;
  int32_t CoinGiftId = 0;  // a ScrewCoinGiftPackBase
};

namespace ScrewCoinGiftPack {
class ScrewCoinGiftPackConfigManager
    : public ConfigModule<ScrewCoinGiftPackConfigManager, 1, 1, Mapping, CoinGiftGroup> {};
}  // namespace ScrewCoinGiftPack
