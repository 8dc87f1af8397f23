#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace CrazyBoxGift {
// config_crazyboxgift / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t CrazyBoxGiftGroup = 0;  // GroupId of CrazyBoxGiftShop
};

class CrazyBoxGiftConfigManager : public ConfigModule<CrazyBoxGiftConfigManager, 45, 43, Mapping> {};
}  // namespace CrazyBoxGift

namespace CrazyBoxGiftConfig {
class Model : public GroupNumber<Model, CrazyBoxGift::CrazyBoxGiftConfigManager, CrazyBoxGift::Mapping,
                                 &CrazyBoxGift::Mapping::CrazyBoxGiftGroup, 100> {};
}  // namespace CrazyBoxGiftConfig
