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
[[maybe_unused]] const bool pass =
    AddDebugOptions("[活动]打钉子通行证", {Press("ScrewGoldenPass_AddOne", "加1分", 0, &Add<1>),
                                           Press("ScrewGoldenPass_AddTen", "加10分", 0, &Add<10>),
                                           Press("ScrewGoldenPass_Max", "加满", 0,
                                                 [] {
                                                   if (Pass().HasTables())
                                                     Pass().Record()->collectPoint = Pass().Levels().back()->Point;
                                                   Refresh();
                                                 }),
                                           Press("ScrewGoldenPass_Clear", "清除存档", 0, [] {
                                             GetStorage<StorageScrewActivity>().screwGoldenPass.Clear();
                                             QuitApp();
                                           })});
}  // namespace
