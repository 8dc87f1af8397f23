#include "core/time/time_utils.h"

#include <algorithm>
#include <chrono>

#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"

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

}  // namespace TimeUtils
