#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace RechargeGiftPack {
// config_rechargegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t RechargeGroup = 0;
};

// config_rechargegiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t RechargeGroup = 0;
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Gifts;          // four RechargeGiftPackBase rows, offered in this order
  std::vector<int32_t> FinalRewardId;  // granted after the fourth purchase
  std::vector<int32_t> FinalRewardCnt;
};

class RechargeGiftPackConfigManager : public ConfigModule<RechargeGiftPackConfigManager, 1, 1, Mapping, Group> {};
}  // namespace RechargeGiftPack

namespace RechargeGiftPackConfig {
class Model : public GroupModel<Model, RechargeGiftPack::RechargeGiftPackConfigManager, RechargeGiftPack::Mapping,
                                &RechargeGiftPack::Mapping::RechargeGroup, RechargeGiftPack::Group,
                                &RechargeGiftPack::Group::RechargeGroup> {};
}  // namespace RechargeGiftPackConfig
