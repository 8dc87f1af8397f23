#pragma once
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "liveops/framework/live_event.h"
#include "lobby/lobby_task_system.h"

// For KeepTurn(): returns true if the event is open and began less than a day ago.
inline bool IsFirstDay(const LiveEvent& event) {
  return event.IsOpen() && ServerTime::Get().NowMs() < event.Run().start + kDayMs;
}
