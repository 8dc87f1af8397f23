/*
 * Describes the config_icebreakingpack tables and a model that joins them on PackGroup. The
 * manager lists both row types, and Model is built on that manager, so a change of a row type
 * reaches both.
 */
#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace IceBreakingPack {
// config_icebreakingpack / mapping: unused.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t PackGroup = 0;
};

// config_icebreakingpack / group: unused.
struct Group {
  int32_t Id = 0;
  int32_t PackGroup = 0;
  // Stays false in a row that is default-constructed and not filled.
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  bool PaidShow = false;
  int32_t MaxRegisterTime = 0;
  int32_t MinWinTimes = 0;
  std::vector<int32_t> PackChain;
  int32_t PopCd = 0;
};
}  // namespace IceBreakingPack

class IceBreakingPackConfigManager
    : public ConfigModule<IceBreakingPackConfigManager, 1, 1, IceBreakingPack::Mapping, IceBreakingPack::Group> {};

namespace IceBreakingPackConfig {
// PackGroup exists in both structs, so the order of the pointers matters: mapping first, then row.
class Model : public GroupModel<Model, IceBreakingPackConfigManager, IceBreakingPack::Mapping,
                                &IceBreakingPack::Mapping::PackGroup, IceBreakingPack::Group,
                                &IceBreakingPack::Group::PackGroup> {};
}  // namespace IceBreakingPackConfig
