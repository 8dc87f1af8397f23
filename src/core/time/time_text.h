#pragma once
#include <cstdint>
#include <string>

// Timestamps from the device's clock, and texts for remaining times. All times are in milliseconds.
namespace CommonUtils {

// --- timestamps
int64_t GetZeroTimeStamp();       // today's local midnight, read as if it were UTC
int64_t GetLocalZeroTimeStamp();  // the moment when the local day began
int32_t GetTotalDays(uint64_t ms);
std::string GetMonthAndDay(uint64_t ms);  // "MM-dd", UTC

// --- texts for a duration; negative ones count as 0
std::string FormatPropItemTime(int64_t ms);                         // up to two units: "1d 4h", "3m 20s"
std::string FormatLongToTimeStr(int64_t ms, bool usingFullFormat);  // true: "1d1h1m" or "01:01:01"
std::string GetUnlimiteLeftTimeString(int64_t ms);                  // for a badge: "59:59", "2h", "2d"

// Names of the units in the current language. They are cached, so call ResetLocalTime when the language changes.
const std::string& LocalTimeD();
const std::string& LocalTimeH();
const std::string& LocalTimeM();
const std::string& LocalTimeS();
const std::string& LocalEnergyFullStrStr();
void ResetLocalTime();

// --- numbers
std::string IntToString(int32_t number);
std::string IntToStringD2(int32_t number);  // two digits if from 0 to 60, otherwise unchanged
std::string ConvertDateNumber(int32_t number);
int32_t UpToMultipleOf3(int32_t number);  // the nearest multiple: 8 gives 9, 7 gives 6

}  // namespace CommonUtils
