#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace RechargeRebate {
// config_rechargerebate / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;  // of the grades
  bool Enable = false;
};

class RechargeRebateConfigManager : public ConfigModule<RechargeRebateConfigManager, 56, 55, Mapping> {};
}  // namespace RechargeRebate

namespace RechargeRebateConfig {
class Model : public GroupNumber<Model, RechargeRebate::RechargeRebateConfigManager, RechargeRebate::Mapping,
                                 &RechargeRebate::Mapping::Group, 1> {
 public:
  bool Available() {  // the offer is open to the player's group
    CheckInit();
    return available_;
  }

 private:
  void LoadUserGroup() override;
  bool available_ = false;
};
}  // namespace RechargeRebateConfig
