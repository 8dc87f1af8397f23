#pragma once
#include <cstdint>

// Units of time. The end of a name tells what its value is measured in.
inline constexpr int64_t kMinuteMs = 60'000, kHourMs = 60 * kMinuteMs, kDayMs = 24 * kHourMs, kWeekMs = 7 * kDayMs;
inline constexpr int32_t kHourSeconds = 3600, kDaySeconds = 24 * kHourSeconds;
