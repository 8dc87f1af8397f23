/*
 * Adds a group of developer options for the daily tasks. Some call the controller, while others
 * edit the stored record directly, so the controller isn't told about those edits.
 */
#include "core/debug_values.h"
#include "daily/daily_task/daily_task.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {

auto& Tasks() { return *DailyTaskController::Instance(); }
auto& Record() { return GetStorage<StorageGlobal>().dailyTask; }
// With slots 2 to 5 filled and 2 and 3 unlocked, this returns 3. It starts at the first slot of
// the chain without checking it, so it returns 2 even when the chain is empty.
int32_t Newest() {  // the last slot of the chain that is unlocked
  int32_t slot = DailyTaskController::kChain;
  while (Tasks().Detail(slot + 1) && Tasks().IsUnlocked(slot + 1)) ++slot;
  return slot;
}

// Stop comes before Clear, so that no running task counts into the record while it is emptied.
[[maybe_unused]] const bool tasks = AddDebugOptions(
    "[常用]日常", {Press("ClearDailyTaskData", "清除玩家日常任务数据", 0, [] { Tasks().Stop(), Clear(Record()); }),
                   Press("DailyTaskRefreshCurrentDay", "当日刷新", 0, [] { --Record().dayIndex, Tasks().NewDay(); }),
                   Press("DailyTaskCrossDayRefresh", "跨天刷新", 0, [] { Tasks().NewDay(); }),
                   Press("DailyTaskCrossWeek", "跨周刷新", 0, [] { Tasks().NewWeek(); }),
                   Press("DailyTaskCrossNewbie", "跨过新手期", 0, [] { Record().isNewbie = false; }),
                   Value(
                       "DailyTaskHonorProgress", "荣耀任务进度", 0,
                       [] { return Tasks().TaskOf(DailyTaskController::kHonor).Current(); },
                       [](int32_t to) { Tasks().TaskOf(DailyTaskController::kHonor).UpdateCurrent(to); }),
                   Value(
                       "DailyTaskNewestProgress", "最新日常进度", 0, [] { return Tasks().TaskOf(Newest()).Current(); },
                       [](int32_t to) { Tasks().TaskOf(Newest()).UpdateCurrent(to); }),
                   Live("DailyTaskPoint", "积分", 0, []() -> auto& { return Record().point; })});

}  // namespace
