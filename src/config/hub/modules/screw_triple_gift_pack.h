/*
 * Leads from a user group to a triple gift in config_screwtriplegiftpack. Mapping gives the
 * TripleGroup, the TripleGiftGroup rows with the same value give the TripleGiftId, and Model hands
 * both columns to GroupModel.
 */
#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace ScrewTripleGiftPack {
// config_screwtriplegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t TripleGroup = 0;
};
}  // namespace ScrewTripleGiftPack

// config_screwtriplegiftpack / triplegiftgroup
struct TripleGiftGroup {
  int32_t Id = 0;
  int32_t TripleGroup = 0;
  int32_t TripleGiftId = 0;  // a ScrewTripleGiftPackBase
};

namespace ScrewTripleGiftPack {
class ScrewTripleGiftPackConfigManager
    : public ConfigModule<ScrewTripleGiftPackConfigManager, 1, 1, Mapping, TripleGiftGroup> {};
}  // namespace ScrewTripleGiftPack

namespace ScrewTripleGiftPackConfig {
// For example, a mapping row with TripleGroup 3 goes with the TripleGiftGroup rows that also hold
// 3.
class Model
    : public GroupModel<Model, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager, ScrewTripleGiftPack::Mapping,
                        &ScrewTripleGiftPack::Mapping::TripleGroup, TripleGiftGroup, &TripleGiftGroup::TripleGroup> {};
}  // namespace ScrewTripleGiftPackConfig
