#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/modules/revive_gift_pack.h"

namespace ScrewReviveGiftPack {
// config_screwrevivegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ReviveGroup = 0;
};
}  // namespace ScrewReviveGiftPack

// config_screwrevivegiftpack / screwrevive
struct ScrewRevive : ReviveGiftPack::Revive {};

class ScrewReviveGiftPackConfigManager
    : public ConfigModule<ScrewReviveGiftPackConfigManager, 1, 1, ScrewReviveGiftPack::Mapping, ScrewRevive> {};
