#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/collect/team_collect/team_collect.h"

namespace {

void Refresh() { EventDispatcher::Instance().DispatchEvent(EventName::CollectGuildRefresh); }
template <int32_t count>
void Add() {
  CollectGuildController::Instance()->AddCollectNum(count);
  Refresh();
}
void Reset() {
  auto& record = CollectGuildRecord();
  record.rewardEndTime = std::string();
  record.showId = std::string();
  record.totoalCollectNum = 0;
  CollectGuildController::Instance()->Begin();
  CollectGuildController::Instance()->AddCollectNum(0);  // asks for the members' counts
  Refresh();
}

[[maybe_unused]] const bool boxes = AddDebugOptions(
    "[活动]收集活动", {Press("ActivityCollectGuild_AddTenCollection", "公会收集-加10个收集物", 0, &Add<10>),
                       Press("ActivityCollectGuild_Add100Collection", "公会收集-加100个收集物", 0, &Add<100>),
                       Press("ActivityCollectGuild_ResetStorage", "公会收集-重置存档", 0, &Reset),
                       Press("ActivityCollectGuild_ResetStorageClaimedId", "公会收集-设置奖励未领取", 0,
                             [] { CollectGuildRecord().claimedId = 0, Refresh(); })});

}  // namespace
