#include "core/debug_util.h"

#include "core/time/time_utils.h"
#include "engine/object/log.h"

namespace DebugUtil {

std::string GetLogString(std::string_view text) {
  return TimeUtils::FormatTime(TimeUtils::LocalNow(), "HH:mm:ss.fff ").append(text);
}
void Write(std::string_view text) { engine::Log(GetLogString(text)); }

}  // namespace DebugUtil
