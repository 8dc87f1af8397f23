#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// The device's clock and the calendar. Times are milliseconds since 1970, UTC, unless noted otherwise.
namespace TimeUtils {

int64_t LocalNow();  // local time, read as if it were UTC
int64_t ToLocal(int64_t moment);

struct DateTime {
  int32_t year, month, day;
  int32_t weekDay;  // 1 is Monday, 7 Sunday
  int32_t hour, minute, second, millisecond;
};
DateTime GetUTCDateTime(int64_t moment);  // in UTC; to get the local date and time, pass ToLocal(moment)

// In the pattern "yyyy-MM-dd HH:mm:ss.fff", each group of letters is replaced by that part of the date, with at least
// as many digits as letters. Everything else is copied.
std::string FormatTime(int64_t moment, std::string_view pattern);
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
