#include "config/hub/all_modules.h"

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "storage/screw_activity.h"

void GroupModelBase::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::OnConfigHubUpdated, this, &GroupModelBase::OnUpdateConfig);
}
void GroupModelBase::Dispose() {
  EventDispatcher::Instance().RemoveEventListener(EventName::OnConfigHubUpdated, this, &GroupModelBase::OnUpdateConfig);
}

void RechargeRebateConfig::Model::LoadUserGroup() {
  GroupNumber::LoadUserGroup();
  auto& rows = RechargeRebate::RechargeRebateConfigManager::Instance().GetConfig<RechargeRebate::Mapping>();
  available_ = !rows.empty() && rows.front().Enable;
}

RowRef<ScrewEndlessGiftPack::PackGroup> ScrewEndlessGiftPackConfig::Model::Group(
    engine::Ref<StorageActivityScrewEndlessGiftPack> record) {
  if (record != record_) Forget();
  record_ = record;
  CheckInit();
  return group_;
}
void ScrewEndlessGiftPackConfig::Model::LoadUserGroup() {
  using Module = ScrewEndlessGiftPackConfigManager;
  int32_t group = record_ ? *record_->userGroup : 0;
  if (group == 0) group = HubGroup<Module, ScrewEndlessGiftPack::Mapping, &ScrewEndlessGiftPack::Mapping::Group>();
  if (record_) record_->userGroup = group;
  group_ = HubRow<Module, ScrewEndlessGiftPack::PackGroup, &ScrewEndlessGiftPack::PackGroup::Group>(group);
}

void MakeoverConfig::Model::LoadUserGroup() {
  GroupModel::LoadUserGroup();
  levels_.clear();
  int32_t group = HubGroup<MakeoverConfigManager, Makeover::Mapping, &Makeover::Mapping::LevelGroup>();
  for (auto& row : MakeoverConfigManager::Instance().GetConfig<Makeover::Level>())
    if (row.LevelGroup == group) levels_[row.MapLevel] = row.MakeoverLevel;
}
