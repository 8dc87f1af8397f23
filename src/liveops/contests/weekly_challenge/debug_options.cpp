#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/item_types.h"
#include "engine/platform/platform.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "storage/currency.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {
auto& Week() { return *ScrewWeeklyChallengeController::Instance(); }
template <int32_t count>
void Add() {
  Week().Add(count);
}
[[maybe_unused]] const bool week = AddDebugOptions(
    "[活动]打钉子", {{.member = "ScrewWeeklyChallenge_Add10", .label = "周挑战-加10个螺丝", .press = &Add<10>},
                     {.member = "ScrewWeeklyChallenge_Add100", .label = "周挑战-加100个螺丝", .press = &Add<100>},
                     // WeeklyLadder::KeepUp then begins the present week again.
                     {.member = "ScrewWeeklyChallenge_Reset", .label = "周挑战-重置", .press = [] {
                        Week().Kind().record().curWeekId = 0;
                      }}});

StorageWeeklyChallenge& Toys() { return GetStorage<StorageGlobal>().weeklyChallenge; }
template <int32_t count>
void Gather() {
  EventDispatcher::Instance().DispatchEvent(WeeklyChellengeAddCollectCntEvent{.cnt = count});
}
void GoToLastStep() {
  const auto ladder = WeeklyChallengeController::Instance()->Ladder();
  const auto last = int32_t(ladder.size());
  Toys().curLevel = last;
  Toys().curClaimCnt = last - 1;
  int32_t sum = 0;
  for (int32_t i = 0; i + 1 < last; ++i) sum += ladder[size_t(i)]->CollectNum;
  Toys().curCollectItemNum = sum;
  QuitApp();
}
[[maybe_unused]] const bool toys = AddDebugOptions(
    "[其它]周挑战", {Press("ClearWeeklyChallengeStorage", "清除周挑战存档", 0, [] { Clear(Toys()), QuitApp(); }),
                     Press("AddOneWeeklyChallengeCollectItem", "直接获得1个收集物", 0, &Gather<1>),
                     Press("AddTenWeeklyChallengeCollectItem", "直接获得10个收集物", 0, &Gather<10>),
                     Press("AddHundredWeeklyChallengeCollectItem", "直接获得100个收集物", 0, &Gather<100>),
                     Press("AddThousandWeeklyChallengeCollectItem", "直接获得1000个收集物", 0, &Gather<1000>),
                     Press("SetWeeklyChangllegeBuffLeft30Seconds", "设置周挑战buff剩余时间为30秒", 0,
                           [] {
                             GetStorage<StorageCurrency>().unlimitItemEndUTCTimeInSecondsDict.Set(
                                 int32_t(ItemType::WeeklyChallengeBuff), engine::Platform::Get().NowMs() / 1000 + 30);
                             EventDispatcher::Instance().DispatchEvent(EventName::WeeklyChallengeStateReset);
                           }),
                     Press("ResetToLastLevelWeeklyChallenge", "重置到最后一级", 0, &GoToLastStep)});
}  // namespace
