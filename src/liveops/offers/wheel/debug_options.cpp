#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/framework/debug_record.h"
#include "liveops/offers/wheel/wheel.h"

namespace {

StorageActivityKittenWheel& Record() { return DebugRecord<KittenWheelController>(KittenWheelRecords()); }
[[maybe_unused]] const bool wheel = AddDebugOptions(
    "[活动]招财猫", {Press("ActivityKittenWheelReset", "清空存档", 0,
                           [] {
                             Clear(Record());
                             EventDispatcher::Instance().DispatchEvent(EventName::KittenWheelRefresh);
                           }),
                     Live("KittenWheelCanClaimId", "设置可领奖id", 0, []() -> auto& { return Record().reachIndex; }),
                     Live("KittenWheelCurRound", "设置已领取id", 0, []() -> auto& { return Record().curIndex; })});

}  // namespace
