#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace RechargeRebate {
// config_rechargerebate / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;  // Group of the grades
  bool Enable = false;
};

class RechargeRebateConfigManager : public ConfigModule<RechargeRebateConfigManager, 56, 55, Mapping> {};
}  // namespace RechargeRebate

namespace RechargeRebateConfig {
class Model : public GroupNumber<Model, RechargeRebate::RechargeRebateConfigManager, RechargeRebate::Mapping,
                                 &RechargeRebate::Mapping::Group, 1> {
 public:
  bool Available() {  // true if the player's group gets the offer
    CheckInit();
    return available_;
  }

 private:
  void LoadUserGroup() override;
  bool available_ = false;
};
}  // namespace RechargeRebateConfig
