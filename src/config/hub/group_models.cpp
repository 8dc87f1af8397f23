#include "config/hub/group_models.h"

#include "storage/screw_activity.h"

bool RechargeRebateConfig::Model::Available() {
  static const bool available = [] {
    auto& rows = RechargeRebate::RechargeRebateConfigManager::Instance().GetConfig<RechargeRebate::Mapping>();
    return !rows.empty() && rows.front().Enable;
  }();
  return available;
}

ScrewEndlessGiftPackConfig::Model& ScrewEndlessGiftPackConfig::Model::Instance() {
  static Model instance;
  return instance;
}
RowRef<ScrewEndlessGiftPack::PackGroup> ScrewEndlessGiftPackConfig::Model::Group(
    engine::Ref<StorageActivityScrewEndlessGiftPack> record) {
  using Module = ScrewEndlessGiftPackConfigManager;
  int32_t group = record ? *record->userGroup : 0;
  if (group == 0) group = HubGroup<Module, ScrewEndlessGiftPack::Mapping, &ScrewEndlessGiftPack::Mapping::Group>();
  if (record) record->userGroup = group;
  return HubRow<Module, ScrewEndlessGiftPack::PackGroup, &ScrewEndlessGiftPack::PackGroup::Group>(group);
}

std::map<int32_t, int32_t> MakeoverConfig::Model::Levels() {
  std::map<int32_t, int32_t> levels;
  int32_t group = HubGroup<MakeoverConfigManager, Makeover::Mapping, &Makeover::Mapping::LevelGroup>();
  for (auto& row : MakeoverConfigManager::Instance().GetConfig<Makeover::Level>())
    if (row.LevelGroup == group) levels[row.MapLevel] = row.MakeoverLevel;
  return levels;
}
