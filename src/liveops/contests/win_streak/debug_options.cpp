#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/debug_record.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

namespace {

StorageActivityWinStreak& Record() { return DebugRecord<WinStreakController>(WinStreakRecords()); }

[[maybe_unused]] const bool climb =
    AddDebugOptions(
        "[活动]连赢活动",
        {Press("ActivityWinStreakReset", "连赢-清空存档", 0,
               [] {
                 WinStreakRecords().Clear();
                 EventDispatcher::Instance().DispatchEvent(EventName::RefreshWinStreak);
               }),
         Press("ActivityWinStreakAdd", "连赢-进度+1", 0,
               [] {
                 Record().enterLevel = std::min(Record().enterLevel + 1, WinStreakController::kTop);
                 Record().enterLevelResult = true;
               }),
         Press("ActivityWinStreakAniEnd", "连赢-动画展示完成", 0, [] { Record().level = *Record().enterLevel; }),
         Press("ActivityWinStreakGetReward", "连赢-直接到最后领奖阶段", 0,
               [] {
                 Record().enterLevel = WinStreakController::kTop;
                 Record().enterLevelResult = true;
                 Record().robotCount = 5;
                 Record().level = WinStreakController::kTop - 1;
               })}) &&
    AddDebugOptions("[活动]打钉子", {Press("ScrewWinStreakReset", "连赢-清空存档", 0,
                                           [] { GetStorage<StorageScrewActivity>().screwWinStreak.Clear(); }),
                                     Press("ScrewWinStreakEnd", "连赢-结束挑战", 0, [] {
                                       auto& climb = *ActivityScrewWinStreakController::Instance();
                                       if (climb.HasTables()) climb.Record()->inChallenge = false;
                                     })});

}  // namespace
