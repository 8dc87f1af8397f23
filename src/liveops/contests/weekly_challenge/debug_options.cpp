#include "core/debug_options.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"

namespace {
auto& Week() { return *ScrewWeeklyChallengeController::Instance(); }
template <int32_t count>
void Add() {
  Week().Add(count);
}
[[maybe_unused]] const bool week = AddDebugOptions(
    "[活动]打钉子", {{.member = "ScrewWeeklyChallenge_Add10", .label = "周挑战-加10个螺丝", .press = &Add<10>},
                     {.member = "ScrewWeeklyChallenge_Add100", .label = "周挑战-加100个螺丝", .press = &Add<100>},
                     // The clock then finds a new week to begin.
                     {.member = "ScrewWeeklyChallenge_Reset", .label = "周挑战-重置", .press = [] {
                        Week().Kind().record().curWeekId = 0;
                      }}});
}  // namespace
