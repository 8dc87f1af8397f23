#include "liveops/boards/dice/dice.h"
#include "liveops/framework/debug_record.h"

namespace {

StorageActivityMonopoly& Record() {
  MonopolyController::Instance()->IsIntroduced();  // creates the record
  return DebugRecord<MonopolyController>(MonopolyRecords());
}

[[maybe_unused]] const bool board = AddDebugOptions(
    "[活动]大富翁", {Press("MonopolyReset", "重置存档", 1, [] { MonopolyRecords().Clear(), QuitApp(); }),
                     Live("MonopolyDice", "设置骰子数量", 2, []() -> auto& { return Record().diceCnt; }),
                     Live("MonopolyToken", "设置代币数量", 3, []() -> auto& { return Record().tokenCnt; }),
                     Live("MonopolyPosition", "设置位置", 4, []() -> auto& { return Record().currentPos; }),
                     Live("MonopolyWinStreak", "设置连赢", 5, []() -> auto& { return Record().winStreakTimes; })});

}  // namespace
