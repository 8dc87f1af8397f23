#pragma once
#include <cstdint>
#include "config/hub/config_module.h"
#include "config/hub/group_mapping.h"
#include "config/hub/group_model.h"

struct StorageActivityScrewEndlessGiftPack;

namespace ScrewEndlessGiftPack {
// config_screwendlessgiftpack / mapping: only the first row is used.
struct Mapping : GroupMapping {};

// config_screwendlessgiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // GroupId of ScrewEndlessGiftReward
};
}  // namespace ScrewEndlessGiftPack

class ScrewEndlessGiftPackConfigManager
    : public ConfigModule<ScrewEndlessGiftPackConfigManager, 1, 1, ScrewEndlessGiftPack::Mapping,
                          ScrewEndlessGiftPack::PackGroup> {};

// A chain of gifts stays in the group with which it started, which is stored in its record.
namespace ScrewEndlessGiftPackConfig {
class Model : public GroupModelBase, public Singleton<Model> {
 public:
  RowRef<ScrewEndlessGiftPack::PackGroup> Group(engine::Ref<StorageActivityScrewEndlessGiftPack> record);

 private:
  void LoadUserGroup() override;
  engine::Ref<StorageActivityScrewEndlessGiftPack> record_;
  RowRef<ScrewEndlessGiftPack::PackGroup> group_;
};
}  // namespace ScrewEndlessGiftPackConfig
