#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace TripleGiftPack {
// config_triplegiftpack / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t TripleGroup = 0;
};

// config_triplegiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t TripleGroup = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Gifts;  // three single packs, then the one with all three
};

class TripleGiftPackConfigManager : public ConfigModule<TripleGiftPackConfigManager, 1, 1, Mapping, Group> {};
}  // namespace TripleGiftPack

namespace TripleGiftPackConfig {
class Model : public GroupModel<Model, TripleGiftPack::TripleGiftPackConfigManager, TripleGiftPack::Mapping,
                                &TripleGiftPack::Mapping::TripleGroup, TripleGiftPack::Group,
                                &TripleGiftPack::Group::TripleGroup> {};
}  // namespace TripleGiftPackConfig
