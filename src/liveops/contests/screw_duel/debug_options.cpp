#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "liveops/contests/screw_duel/screw_duel.h"
#include "storage/storage_manager.h"

namespace {
auto& Duel() { return *ActivityScrewWaveDuelController::Instance(); }
void Add(int32_t mine, int32_t robots) {
  if (Duel().Now() != ActivityScrewWaveDuelController::State::Runs) return;
  auto record = Duel().Record();
  record->currentPlayBox += mine;
  record->currentRobotBox += robots;
  EventDispatcher::Instance().DispatchEvent(EventName::ScrewActivityWaveDuelUpdate);
}
[[maybe_unused]] const bool duel =
    AddDebugOptions("[活动]打钉子对决", {Press("ScrewWaveDuel_Player", "玩家加5箱", 0, [] { Add(5, 0); }),
                                         Press("ScrewWaveDuel_Robot", "机器人加5箱", 0, [] { Add(0, 5); }),
                                         Press("ScrewWaveDuel_End", "结束本局", 0,
                                               [] {
                                                 if (Duel().HasTables()) Duel().Record()->endChallengeTime = "1";
                                               }),
                                         Press("ScrewWaveDuel_Clear", "清除存档", 0, [] {
                                           GetStorage<StorageScrewActivity>().screwWaveDuel.Clear();
                                           QuitApp();
                                         })});
}  // namespace
