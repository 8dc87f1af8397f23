#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/text.h"

// Additions to assets/helpers/text_checks.h.
namespace CommonUtils {

// Inserts the values into "{0} of {1}".
template <class... A>
std::string ConnectString(std::string_view format, const A&... values) {
  return engine::Format(format, values...);
}

int32_t StringToInt(std::string_view text);                   // 0, with a line in the log, if it isn't a number
std::vector<int32_t> StringToIntList(std::string_view text);  // "1,2,x" gives 1, 2, 0
int32_t GetVersionCode();                                     // of the resources
std::string FirstCharToUpper(std::string_view text);
// Returns true if the regular expression matches anywhere in the text. Both are treated as UTF-16 units:
// "\\ud83c[\\udf00-\\udfff]".
bool IsMatchEmoji(std::string_view text, std::string_view pattern);

}  // namespace CommonUtils
