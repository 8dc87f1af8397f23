#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"

namespace ReviveGiftPack {
// config_revivegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ReviveGroup = 0;
};

// config_revivegiftpack / revive
struct Revive {
  int32_t Id = 0;
  int32_t ReviveGroup = 0;
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  int32_t FirstShow = 0;       // initial price level, 1 to 3
  int32_t Cd = 0;              // seconds
  std::vector<int32_t> Gift1;  // ReviveGiftPack rows at price level 1; one is drawn
  std::vector<int32_t> Gift2;  // price level 2
  std::vector<int32_t> Gift3;  // price level 3
};
}  // namespace ReviveGiftPack

class ReviveGiftPackConfigManager
    : public ConfigModule<ReviveGiftPackConfigManager, 1, 1, ReviveGiftPack::Mapping, ReviveGiftPack::Revive> {};
