#pragma once
#include <string>
#include <string_view>
#include "engine/data/text.h"

// The game's own log, for developers. Players only see it if they start the game with --log. It's fine if a format and
// its values don't match.
namespace DebugUtil {

inline bool LogEnable = true;

// Puts the time of day in front of the text: "17:03:09.250 loaded".
std::string GetLogString(std::string_view text);
void Write(std::string_view text);

template <class... A>
void Log(std::string_view format, const A&... values) {
  if (LogEnable) Write(engine::Format(format, values...));
}
template <class... A>
void LogWarning(std::string_view format, const A&... values) {
  if (LogEnable) Write("warning: " + engine::Format(format, values...));
}
template <class... A>
void LogError(std::string_view format, const A&... values) {
  if (LogEnable) Write("error: " + engine::Format(format, values...));
}

}  // namespace DebugUtil
