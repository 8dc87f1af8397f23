#pragma once
#include "core/debug_util.h"

// Additions to core/debug_util.h.
namespace DebugUtil {

inline void Assert(bool holds, std::string_view text) {  // only logs: the game continues in any case
  if (!holds) LogError("{0}", text);
}
template <class... A>
void ThrowException(std::string_view format, const A&... values) {  // also only logs; nothing is thrown
  LogError(format, values...);
}
// These put the caller's name in front of the text.
inline void LogG(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
inline void LogP(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
inline void LogY(std::string_view text, std::string_view caller) { Log("{1}: {0}", text, caller); }
template <class... A>
void LogPjTransTip(std::string_view format, const A&... values) {
  Log(format, values...);
}

}  // namespace DebugUtil
