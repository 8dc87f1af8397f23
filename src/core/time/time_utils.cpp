#include "core/time/time_utils.h"

#include <algorithm>
#include <chrono>

#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"

using engine::Format;
using engine::Platform;

namespace {

const int32_t* Part(const TimeUtils::DateTime& date, char letter) {
  switch (letter) {
    case 'y':
      return &date.year;
    case 'M':
      return &date.month;
    case 'd':
      return &date.day;
    case 'H':
      return &date.hour;
    case 'm':
      return &date.minute;
    case 's':
      return &date.second;
    case 'f':
      return &date.millisecond;
  }
  return nullptr;
}

}  // namespace

namespace TimeUtils {

int64_t ToLocal(int64_t moment) { return moment + int64_t(Platform::Get().ZoneOffsetMinutes(moment)) * kMinuteMs; }
int64_t LocalNow() { return ToLocal(Platform::Get().NowMs()); }

DateTime GetUTCDateTime(int64_t moment) {
  using namespace std::chrono;
  const sys_time<milliseconds> at{milliseconds(moment)};
  const auto midnight = floor<days>(at);
  const year_month_day date(midnight);
  const int64_t rest = (at - midnight).count();
  return {.year = int(date.year()),
          .month = int32_t(unsigned(date.month())),
          .day = int32_t(unsigned(date.day())),
          .weekDay = int32_t(weekday(midnight).iso_encoding()),
          .hour = int32_t(rest / kHourMs),
          .minute = int32_t(rest / kMinuteMs % 60),
          .second = int32_t(rest / 1000 % 60),
          .millisecond = int32_t(rest % 1000)};
}
std::string FormatTime(int64_t moment, std::string_view pattern) {
  const DateTime date = GetUTCDateTime(moment);
  std::string text;
  for (size_t i = 0; i < pattern.size();) {
    size_t end = std::min(pattern.find_first_not_of(pattern[i], i), pattern.size()), count = end - i;
    if (auto* part = Part(date, pattern[i])) {
      std::string digits = std::to_string(*part);
      if (digits.size() < count) digits.insert(0, count - digits.size(), '0');
      text += digits;
    } else {
      text += pattern.substr(i, count);
    }
    i = end;
  }
  return text;
}
std::string GetDateByTimeStamp(int64_t moment) { return FormatTime(ToLocal(moment), "yyyy-MM-dd  HH:mm:ss"); }

std::string GetTimeString(int32_t second, bool shortStr) {
  const int32_t hours = second / kHourSeconds, minutes = second / 60 % 60;
  if (hours == 0) return shortStr ? Format("{0}m", minutes) : Format("{0}m{1:d2}s", minutes, second % 60);
  if (second >= kDaySeconds)
    return shortStr ? Format("{0}d", hours / 24) : Format("{0}d{1:d2}h", hours / 24, hours % 24);
  return shortStr ? Format("{0}h", hours) : Format("{0}h{1:d2}m", hours, minutes);
}

}  // namespace TimeUtils

namespace TimeSpanExtensions {

std::string GetTimeStringByHourMinSec(int64_t s) {
  s = std::max<int64_t>(s, 0);
  return Format("{0:d2}:{1:d2}:{2:d2}", s / kHourSeconds, s / 60 % 60, s % 60);
}
std::string GetTimeStringBy_DHMS(int64_t s) {
  s = std::max<int64_t>(s, 0);
  return Format("{0}D:{1:d2}:{2:d2}:{3:d2}", s / kDaySeconds, s / kHourSeconds % 24, s / 60 % 60, s % 60);
}
std::string GetDateTimeString(int64_t unixSeconds) {
  return TimeUtils::FormatTime(unixSeconds * 1000, "y/M/d HH:mm:ss");
}

}  // namespace TimeSpanExtensions
