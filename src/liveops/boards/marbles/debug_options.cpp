#include "liveops/boards/marbles/windows.h"
#include "liveops/framework/debug_record.h"

namespace {

MarblesActivityController& Event() { return *MarblesActivityController::Instance(); }
StorageActivityMarbles& Record() {
  Event().HasStarted();  // creates the record
  return DebugRecord<MarblesActivityController>(MarblesRecords());
}

[[maybe_unused]] const bool marbles = AddDebugOptions(
    "[活动]弹珠机", {Press("ActivityMarblesReset", "重置存档", 1, [] { MarblesRecords().Clear(); }),
                     Live("MarblesCnt", "设置弹珠数量", 2, []() -> auto& { return Record().marblesCnt; }),
                     Value(
                         "AddScore", "加分", 3, [] { return 0; }, [](int32_t points) { Event().AddScore(points); }),
                     Press("ActivityMarblesResetRankData", "重置活动排行榜存档", 4, [] { Event().ranks.Reset(); }),
                     Press("MarblesReplay", "重播上一次弹珠轨迹", 5, &ReplayMarble)});

}  // namespace
