#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// The device's clock and the calendar. Moments are milliseconds since 1970, UTC, unless a name says otherwise.
namespace TimeUtils {

uint64_t GetTimeStampMilliseconds();
uint64_t GetTimeStamp();  // in seconds
int64_t LocalNow();       // what the device's own clock shows, read as if it were UTC
int64_t ToLocal(int64_t moment);

struct DateTime {
  int32_t year, month, day;
  int32_t weekDay;  // 1 is Monday, 7 Sunday
  int32_t hour, minute, second, millisecond;
};
DateTime GetUTCDateTime(int64_t moment);  // of ToLocal(moment): on the device's clock

// "yyyy-MM-dd HH:mm:ss.fff": letters stand for the parts of the date, as many as digits; all else stays.
std::string FormatTime(int64_t moment, std::string_view pattern);
std::string GetDateByTimeStamp(int64_t moment);  // on the device's clock, with two blanks before the hours
inline std::string GetDateTimeString(int64_t moment) { return GetDateByTimeStamp(moment); }

// The two largest units of a duration in seconds, "1d01h", "2h05m" or "3m09s"; short, only the first.
std::string GetTimeString(int32_t second, bool shortStr = true);

}  // namespace TimeUtils

// Durations in seconds; less than 0 counts as 0.
namespace TimeSpanExtensions {
std::string GetTimeStringByHourMinSec(int64_t seconds);  // "25:01:01"
std::string GetTimeStringBy_DHMS(int64_t seconds);       // "1D:01:01:01"
std::string GetDateTimeString(int64_t unix_seconds);     // a moment, "1970/1/2 01:01:01", UTC
}  // namespace TimeSpanExtensions
