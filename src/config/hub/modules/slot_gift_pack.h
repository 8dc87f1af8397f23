#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

namespace SlotGiftPack {
// config_slotgiftpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_slotgiftpack / packgroup: groups without a row don't get the offer.
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
};

class SlotGiftPackConfigManager : public ConfigModule<SlotGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace SlotGiftPack

namespace SlotGiftPackConfig {
class Model
    : public GroupModel<Model, SlotGiftPack::SlotGiftPackConfigManager, SlotGiftPack::Mapping,
                        &SlotGiftPack::Mapping::Group, SlotGiftPack::PackGroup, &SlotGiftPack::PackGroup::Group> {};
}  // namespace SlotGiftPackConfig
