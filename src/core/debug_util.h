#pragma once
#include <string>
#include <string_view>
#include "engine/data/text.h"

// The game's own log, for those who work on it: a shipped build shows none of it. Texts that don't match their values
// are fine.
namespace DebugUtil {

inline bool LogEnable = true;

// The time of day, a blank, and the text: "17:03:09.250 loaded".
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
inline void Assert(bool holds, std::string_view text) {  // the game goes on either way
  if (!holds) LogError("{0}", text);
}
template <class... A>
void ThrowException(std::string_view format, const A&... values) {  // so it does here
  LogError(format, values...);
}
// Of a few who sign what they write.
inline void LogG(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
inline void LogP(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
inline void LogY(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
template <class... A>
void LogPjTransTip(std::string_view format, const A&... values) {
  Log(format, values...);
}

}  // namespace DebugUtil
