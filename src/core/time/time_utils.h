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

}  // namespace TimeUtils
