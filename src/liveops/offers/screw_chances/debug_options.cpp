#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "liveops/offers/screw_chances/ad_wheel.h"
#include "liveops/offers/screw_chances/level_chest.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

namespace {
void Refresh() { EventDispatcher::Instance().DispatchEvent(EventName::SCREW_LEVEL_CHEST_PROGRESS_UPDATED); }
[[maybe_unused]] const bool chest = AddDebugOptions(
    "[活动]打钉子", {{.member = "ScrewLevelChest_Reset",
                      .label = "关卡宝箱-重置",
                      .press = [] { ScrewLevelChestController::Instance()->ResetLevelChest(), Refresh(); }},
                     {.member = "ScrewLevelChest_AddFive",
                      .label = "关卡宝箱-加5关",
                      .press =
                          [] {
                            auto& levels = GetStorage<StorageScrew>().levelChest.totalLevel;
                            levels += 5;
                            Refresh();
                          }},
                     {.member = "ScrewAdWheel_Open", .label = "广告转盘-打开", .press = [] {
                        GetStorage<StorageScrew>().ad.luckySpinAdLastPopTime = 0;
                        ScrewAdWheel::Instance().TryShowLuckySpinAdPopup({});
                      }}});
}  // namespace
