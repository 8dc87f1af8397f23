#pragma once
#include "core/services/server_time_service.h"
#include "storage/event_record.h"

// For what opens by itself: true when more than so many seconds have passed since the last time, which is now then.
inline bool HasRested(Stored<std::string>& last, int32_t seconds) {
  const uint64_t now = ServerTime::Get().NowMs();
  if (int64_t(now - TimeOf(last)) <= int64_t(seconds) * 1000) return false;
  last = std::to_string(now);
  return true;
}
