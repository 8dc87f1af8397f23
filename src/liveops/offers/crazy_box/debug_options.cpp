#include "core/debug_values.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "items/rewards.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {

constexpr int32_t kCrazyBox = 51;
StorageCrazyBox& Record() { return GetStorage<StorageGlobal>().crazyBox; }

[[maybe_unused]] const bool machine = AddDebugOptions(
    "[常用]疯狂扭蛋",
    {Press("ResetCrazyBox", "清理存档", 0, [] { Clear(Record()); }),
     Press("AddCrazyBox", "+1次疯狂扭蛋基础道具", 0,
           [] {
             CommonUtils::AddRewards(std::vector<ItemData>{{kCrazyBox, 1}},
                                     {.reason = BiUtil::ItemChangeReason::Debug});
           }),
     Live("CrazyBoxRoundIndex", "当前任务序号", 0, []() -> auto& { return Record().roundIndex; }),
     Value(
         "CrazyBoxTaskProgress", "当前任务进度", 0, [] { return *Record().currentTask.current; },
         [](int32_t done) {
           auto& box = *CrazyBoxController::Instance();
           if (box.HasTask()) box.Task().UpdateCurrent(done);
         }),
     Value(
         "CrazyBoxSetLeftTime", "设置剩余时长x分", 0, [] { return 1; },
         [](int32_t minutes) { Record().endTime = int64_t(ServerTime::Get().NowMs()) + minutes * kMinuteMs; })});

}  // namespace
