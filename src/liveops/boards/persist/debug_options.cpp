#include "liveops/boards/persist/persist.h"
#include "liveops/framework/debug_record.h"

namespace {

StorageActivityPersist& Record() {
  PersistController::Instance()->IsPlaying();  // creates the record
  return DebugRecord<PersistController>(PersistRecords());
}

[[maybe_unused]] const bool trail = AddDebugOptions(
    "[活动]一站到底", {Press("PersistReset", "重置存档", 1, [] { PersistRecords().Clear(); }),
                       Live("PersistToken", "设置代币", 2, []() -> auto& { return Record().token; }),
                       Live("PersistMastWin", "设置必赢次数", 3, []() -> auto& { return Record().leftMastWin; })});

}  // namespace
