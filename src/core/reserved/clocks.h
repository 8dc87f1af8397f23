#pragma once
#include <cstdint>
#include "core/time/time_utils.h"
#include "core/time/units.h"
#include "engine/platform/platform.h"

// Other names for the time of the device's clock. They differ in their units, so use engine::Platform::Get().NowMs()
// in new code.

namespace Utils {
inline int64_t TotalMilliseconds() { return engine::Platform::Get().NowMs(); }
inline int64_t GetTimeStamp() { return TotalMilliseconds(); }  // ms
}  // namespace Utils

namespace DeviceHelper {
inline uint64_t CurrentTimeMillis() { return uint64_t(engine::Platform::Get().NowMs()); }
}  // namespace DeviceHelper

namespace TimeUtils {
inline uint64_t GetTimeStampMilliseconds() { return uint64_t(engine::Platform::Get().NowMs()); }
inline uint64_t GetTimeStamp() { return GetTimeStampMilliseconds() / 1000; }  // seconds
}  // namespace TimeUtils

namespace CommonUtils {
// Local time now, minus the zone's offset of 1970: one hour ahead during summer time, so compare it only with other
// timestamps from these two functions. In milliseconds.
inline int64_t GetTimeStamp() { return TimeUtils::LocalNow() - TimeUtils::ToLocal(0); }
// Midnight, `days` days after the start of the day of startTime
inline int64_t GetTimeStamp(int64_t startTime, int days) {
  const int64_t local = TimeUtils::ToLocal(startTime);
  return local - (local % kDayMs + kDayMs) % kDayMs + days * kDayMs - TimeUtils::ToLocal(0);
}
}  // namespace CommonUtils
