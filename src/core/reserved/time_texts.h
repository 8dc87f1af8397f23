#pragma once
#include <chrono>
#include <cstdint>
#include <string>

// Additions to core/time/time_utils.h.
namespace TimeUtils {

std::string GetDateByTimeStamp(int64_t moment);  // local time, with two blanks between date and time
inline std::string GetDateTimeString(int64_t moment) { return GetDateByTimeStamp(moment); }

// Returns the two largest units of a duration in seconds: "1d01h", "2h05m" or "3m09s". With shortStr, returns only the
// largest one.
std::string GetTimeString(int32_t second, bool shortStr = true);

}  // namespace TimeUtils

// Durations in seconds; negative ones count as 0.
namespace TimeSpanExtensions {
std::string GetTimeStringByHourMinSec(int64_t seconds);  // "25:01:01"
std::string GetTimeStringBy_DHMS(int64_t seconds);       // "1D:01:01:01"
std::string GetDateTimeString(int64_t unixSeconds);      // a point in time instead: "1970/1/2 01:01:01", UTC
}  // namespace TimeSpanExtensions

// Additions to core/time/time_text.h.
namespace CommonUtils {
// Convert between timestamps and dates, without regard to time zones.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;
constexpr DateTime ConvertFromUnixTimestamp(uint64_t ms) { return DateTime(std::chrono::milliseconds(ms)); }
constexpr int64_t ConvertDateTimeToTimeStamp(DateTime date) { return date.time_since_epoch().count(); }
std::string LocalTimeEnd();  // what an event shows after its end instead of a time, in the current language
}  // namespace CommonUtils
