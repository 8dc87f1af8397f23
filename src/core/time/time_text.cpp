/*
 * Computes the bounds of the local day and writes dates and remaining times as text. Most duration
 * texts split the milliseconds with TimeLeft, which drops partial seconds, and join the parts with
 * unit names. Text fetches these names once and keeps them until ResetLocalTime.
 * GetUnlimiteLeftTimeString rounds from the raw milliseconds instead.
 */
#include "core/time/time_text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>

#include "core/services/texts_service.h"
#include "core/time/time_utils.h"
#include "core/time/units.h"
#include "core/utils.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"

using namespace engine;

namespace {

// What to add to UTC to get local time at the given moment; the offset can differ between moments.
int64_t Offset(int64_t utc) { return int64_t(Platform::Get().ZoneOffsetMinutes(utc)) * kMinuteMs; }

enum Unit { kDays, kHours, kMinutes, kSeconds, kEnergyFull, kUnits };
std::array<std::string, kUnits>& Units() {
  static std::array<std::string, kUnits> units;
  return units;
}
// An empty entry counts as not fetched yet. The reference stays valid, but ResetLocalTime empties
// the string behind it.
const std::string& Text(Unit unit, std::string_view key) {
  std::string& text = Units()[unit];
  if (text.empty()) text = Texts::Get().Get(key);
  return text;
}

struct TimeLeft {
  int32_t days = 0, hours = 0, minutes = 0, seconds = 0;
  explicit TimeLeft(int64_t ms) {
    // For example, 90,061,000 ms are 90,061 seconds: 1 day, 1 hour, 1 minute and 1 second.
    int64_t all = std::max<int64_t>(ms, 0) / 1000;
    days = int32_t(all / kDaySeconds), hours = int32_t(all / kHourSeconds % 24), minutes = int32_t(all / 60 % 60);
    seconds = int32_t(all % 60);
  }
};
std::string Say(int32_t number, const std::string& unit) { return CommonUtils::IntToString(number) + unit; }
// Shows days and hours. If there are no full hours, 30 minutes or more count as one hour.
std::string SayDays(const TimeLeft& t) {
  using namespace CommonUtils;
  // 1 day and 30 minutes gives "1d 1h", 1 day and 29 minutes just "1d". With a full hour, the
  // minutes are dropped: 1 day, 1 hour and 59 minutes is "1d 1h".
  std::string text = Say(t.days, LocalTimeD());
  if (t.hours > 0) return text + " " + Say(t.hours, LocalTimeH());
  return t.minutes >= 30 ? text + " 1" + LocalTimeH() : text;
}

}  // namespace

namespace CommonUtils {

int64_t GetZeroTimeStamp() {
  const int64_t now = TimeUtils::LocalNow();
  // The remainder of a negative number is negative in C++. Adding a day and taking it again brings
  // it into the range from 0 to a day, so times before 1970 also go back to the earlier midnight.
  return now - (now % kDayMs + kDayMs) % kDayMs;
}
int64_t GetLocalZeroTimeStamp() {
  // `near` is a first guess with the present offset. If the clocks went from +1 to +2 hours this
  // morning, it is 22:00 UTC, where +1 still applied, so the result is 23:00 UTC.
  int64_t midnight = GetZeroTimeStamp(), near = midnight - Offset(Platform::Get().NowMs());
  return midnight - Offset(near);  // uses the offset at midnight, because the clocks may have changed since
}
int32_t GetTotalDays(uint64_t ms) { return int32_t(ms / kDayMs); }
std::string GetMonthAndDay(uint64_t ms) {
  time_t seconds = time_t(ms / 1000);
  tm date{};
  gmtime_r(&seconds, &date);
  // tm_mon counts from 0, tm_mday from 1.
  return Format("{0:00}-{1:00}", date.tm_mon + 1, date.tm_mday);
}

std::string FormatPropItemTime(int64_t ms) {
  TimeLeft t(ms);
  if (t.days > 0) return SayDays(t);
  // Zero minutes are left out after hours ("2h"), but below one hour they stay: 20 seconds give
  // "0m 20s".
  if (t.hours > 0)
    return t.minutes > 0 ? Say(t.hours, LocalTimeH()) + " " + Say(t.minutes, LocalTimeM()) : Say(t.hours, LocalTimeH());
  return t.seconds > 0 ? Say(t.minutes, LocalTimeM()) + " " + Say(t.seconds, LocalTimeS())
                       : Say(t.minutes, LocalTimeM());
}
std::string FormatLongToTimeStr(int64_t ms, bool usingFullFormat) {
  TimeLeft t(ms);
  // Seconds are dropped once there is a full day. Below that, the clock form always has all three
  // parts.
  if (usingFullFormat && t.days > 0)
    return Say(t.days, LocalTimeD()) + Say(t.hours, LocalTimeH()) + Say(t.minutes, LocalTimeM());
  if (usingFullFormat) return IntToStringD2(t.hours) + ":" + IntToStringD2(t.minutes) + ":" + IntToStringD2(t.seconds);
  if (t.days > 0) return SayDays(t);
  // Unlike FormatPropItemTime, this keeps a zero second unit: "1h 0m".
  if (t.hours > 0) return Say(t.hours, LocalTimeH()) + " " + Say(t.minutes, LocalTimeM());
  return Say(t.minutes, LocalTimeM()) + " " + Say(t.seconds, LocalTimeS());
}
std::string GetUnlimiteLeftTimeString(int64_t ms) {
  if (ms < kHourMs) return Utils::GetTimeString("%mm:%ss", int32_t(std::max<int64_t>(ms, 0) / 1000));
  // nearbyint rounds halves to the even number.
  if (ms >= kDayMs) return Format("{0}{1}", int64_t(std::nearbyint(float(ms) / float(kDayMs))), LocalTimeD());
  // 1.5 and 2.5 hours both give "2h". Just under a day can give "24h", as the unit is chosen
  // before rounding.
  return Format("{0}{1}", int64_t(std::nearbyint(float(ms) / float(kHourMs))), LocalTimeH());
}

const std::string& LocalTimeD() { return Text(kDays, "&key.UI_common_time_d"); }
const std::string& LocalTimeH() { return Text(kHours, "&key.UI_common_time_h"); }
const std::string& LocalTimeM() { return Text(kMinutes, "&key.UI_common_time_m"); }
const std::string& LocalTimeS() { return Text(kSeconds, "&key.UI_common_time_s"); }
const std::string& LocalEnergyFullStrStr() { return Text(kEnergyFull, "&key.UI_store_energy_full_text"); }
// Empty entries make the next call of Text fetch the names again.
void ResetLocalTime() { Units().fill({}); }

std::string IntToString(int32_t number) { return std::to_string(number); }
std::string IntToStringD2(int32_t number) {
  // Negative numbers must not reach ConvertDateNumber, which would turn -5 into "0-5".
  return number >= 0 && number <= 60 ? ConvertDateNumber(number) : std::to_string(number);
}
std::string ConvertDateNumber(int32_t number) {
  return number > 9 ? std::to_string(number) : "0" + std::to_string(number);
}
// A remainder of 2 rounds up: for 5, 5 / 3 is 1, plus 1, times 3 gives 6. For 4, nothing is added,
// which gives 3.
int32_t UpToMultipleOf3(int32_t number) { return (number / 3 + (number % 3 == 2)) * 3; }

}  // namespace CommonUtils
