#pragma once
#include <chrono>
#include <cstdint>
#include <string>

// Time stamps of the device's clock and texts for what is left of a time. All times are milliseconds.
namespace CommonUtils {

// --- stamps
// The wall clock's distance from the wall clock of 1970. It runs ahead by the hour of summer time, so it only agrees
// with other stamps of its own kind.
int64_t GetTimeStamp();
int64_t GetTimeStamp(int64_t startTime, int days);  // of the midnight so many days after that of the start
int64_t GetZeroTimeStamp();                         // today's midnight on the wall clock, read as if it were UTC
int64_t GetLocalZeroTimeStamp();                    // when the local day began
// A date and time of day, and back, without regard to zones.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;
constexpr DateTime ConvertFromUnixTimestamp(uint64_t ms) { return DateTime(std::chrono::milliseconds(ms)); }
constexpr int64_t ConvertDateTimeToTimeStamp(DateTime date) { return date.time_since_epoch().count(); }
int32_t GetTotalDays(uint64_t ms);
std::string GetMonthAndDay(uint64_t ms);  // "MM-dd", UTC

// --- texts of a duration; less than 0 counts as 0
std::string FormatPropItemTime(int64_t ms);                         // at most two units: "1d 4h", "3m 20s"
std::string FormatLongToTimeStr(int64_t ms, bool usingFullFormat);  // full: "1d1h1m" or "01:01:01"
std::string GetUnlimiteLeftTimeString(int64_t ms);                  // of a badge: "59:59", "2h", "2d"

// The units in the present language. They are kept until the language changes.
const std::string& LocalTimeD();
const std::string& LocalTimeH();
const std::string& LocalTimeM();
const std::string& LocalTimeS();
const std::string& LocalTimeEnd();
const std::string& LocalEnergyFullStrStr();
void ResetLocalTime();

// --- numbers
std::string IntToString(int32_t number);
std::string IntToStringD2(int32_t number);  // two digits from 0 to 60, else as it is
std::string ConvertDateNumber(int32_t number);
int32_t UpToMultipleOf3(int32_t number);  // 8 gives 9, 7 gives 6

}  // namespace CommonUtils
