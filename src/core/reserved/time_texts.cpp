#include "core/reserved/time_texts.h"

#include <algorithm>

#include "core/services/texts_service.h"
#include "core/time/time_utils.h"
#include "core/time/units.h"
#include "engine/data/text.h"

using engine::Format;

namespace TimeUtils {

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

std::string CommonUtils::LocalTimeEnd() { return Texts::Get().Get("UI_exchange_end"); }
