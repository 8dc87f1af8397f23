#include "core/debug_values.h"
#include "liveops/contests/screw_race/screw_race.h"
#include "storage/storage_manager.h"

namespace {
auto& Race() { return *ActivityScrewSealSpeedRaceController::Instance(); }
// Moves the player or the first robot by one step. Whoever reaches the goal has won.
void Step(bool player) {
  if (!Race().InRace() || Race().Record()->hasWinner) return;
  auto record = Race().Record();
  auto robot = record->robotList.Count() ? record->robotList[0] : nullptr;
  if (!player && !robot) return;
  auto& score = player ? record->myScore : robot->score;
  ++score;
  if (score < Race().Race().WinLevel) return;
  record->hasWinner = true;
  record->isSuccess = player;
}
[[maybe_unused]] const bool race =
    AddDebugOptions("[活动]打钉子竞速", {Press("ScrewSealSpeedRace_Player", "玩家加1步", 0, [] { Step(true); }),
                                         Press("ScrewSealSpeedRace_Robot", "机器人加1步", 0, [] { Step(false); }),
                                         Press("ScrewSealSpeedRace_Clear", "清除存档", 0, [] {
                                           GetStorage<StorageScrewActivity>().screwSealSpeedRace.Clear();
                                           QuitApp();
                                         })});
}  // namespace
