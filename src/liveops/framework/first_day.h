#pragma once
#include "core/services/server_time_service.h"
#include "liveops/framework/live_event.h"
#include "lobby/lobby_task_system.h"

// For KeepTurn(): returns true if the event is open and began less than a day ago.
inline bool IsFirstDay(const LiveEvent& event) {
  constexpr uint64_t kDay = 86'400'000;
  return event.IsOpen() && ServerTime::Get().NowMs() < event.Run().start + kDay;
}
