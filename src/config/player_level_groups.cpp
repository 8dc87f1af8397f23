#include "config/player_level_groups.h"

#include "config/hub/group_model.h"
#include "config/hub/modules/t_match_level.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

std::string_view PlayerLevelGroups::TableFolder() const {
  static constexpr std::pair<std::string_view, std::string_view> folders[] = {
      {"-1", "TMatchConfig"},     {"0", "TMatchConfig"},      {"1", "TMatchConfigTest1"}, {"2", "TMatchConfigTest2"},
      {"3", "TMatchConfigTest3"}, {"4", "TMatchConfigTest4"}, {"5", "TMatchConfigTest5"}};
  if (found_) return folder_;
  auto& groups = GetStorage<StorageCommon>().abtests;
  if (!groups.ContainsKey("ab_match_test3")) return {};
  found_ = true;
  std::string group = groups.Get("ab_match_test3");
  for (auto& [name, folder] : folders)
    if (name == group) folder_ = folder;
  return folder_;
}

int32_t PlayerLevelGroups::LevelUserGroup() const {
  return HubGroup<TMatchLevelConfigManager, TMatchLevel::Mapping, &TMatchLevel::Mapping::LevelUserGroup>();
}
