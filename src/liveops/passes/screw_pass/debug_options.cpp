#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "liveops/passes/screw_pass/screw_pass.h"
#include "storage/storage_manager.h"

namespace {
auto& Pass() { return *ActivityScrewGoldenPassController::Instance(); }
void Refresh() { EventDispatcher::Instance().DispatchEvent(EventClaimedScrewGoldenPassReward()); }
template <int32_t count>
void Add() {
  if (!Pass().HasTables()) return;
  Pass().Record()->collectPoint += count;
  Refresh();
}
void ClaimAll() {
  if (!Pass().HasTables()) return;
  auto record = Pass().Record();
  for (auto* row : Pass().Levels()) {
    if (row->Point > record->collectPoint) break;
    if (!record->freeRecord.Contains(row->Level)) record->freeRecord.Add(row->Level);
    if (record->isBuy && !record->payRecord.Contains(row->Level)) record->payRecord.Add(row->Level);
  }
  Refresh();
}
[[maybe_unused]] const bool pass = AddDebugOptions(
    "[活动]打钉子通行证",
    {Press("ScrewGoldenPass_AddOne", "加1分", 0, &Add<1>), Press("ScrewGoldenPass_AddTen", "加10分", 0, &Add<10>),
     Press("ScrewGoldenPass_Max", "加满", 0,
           [] {
             if (Pass().HasTables()) Pass().Record()->collectPoint = Pass().Levels().back()->Point;
             Refresh();
           }),
     Press("ScrewGoldenPass_SetAllClaimed", "设置当前所有奖励已领取", 0, &ClaimAll),
     Press("ScrewGoldenPass_CompleteNormal", "完成普通奖励", 0,
           [] {
             if (!Pass().HasTables()) return;
             auto record = Pass().Record();
             record->collectPoint = Pass().Levels().back()->Point;
             record->lastShowPoint = *record->collectPoint;
             ClaimAll();
           }),
     Press("ScrewGoldenPass_Clear", "清除存档", 0, [] {
       GetStorage<StorageScrewActivity>().screwGoldenPass.Clear();
       QuitApp();
     })});
}  // namespace
