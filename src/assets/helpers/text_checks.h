#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/text.h"

// What players write, and texts of tables.
namespace CommonUtils {

// "{0} of {1}" with its values.
template <class... A>
std::string ConnectString(std::string_view format, const A&... values) {
  return engine::Format(format, values...);
}

int32_t StringToInt(std::string_view text);                   // 0 with a line in the log for what is no number
std::vector<int32_t> StringToIntList(std::string_view text);  // "1,2,x" gives 1, 2, 0

bool IsEmail(std::string_view text);
bool ContainsEmoji(std::string_view text);
// Whether a regular expression matches anywhere. Both are taken as 16-bit units, "\\ud83c[\\udf00-\\udfff]".
bool IsMatchEmoji(std::string_view text, std::string_view pattern);

// How much room a text takes: letters of the Latin alphabet 1, all others 2, the question mark, too.
int32_t GetStringLength(std::string_view text);
// From that byte on, up to that width. A wide character may pass it by one.
std::string GetSubString(std::string_view text, int32_t start, int32_t length);

std::string FirstCharToUpper(std::string_view text);
std::string ReplaceNewLineSpace(std::string_view text);  // with blanks that don't break the line
int32_t GetVersionCode();                                // of the resources

}  // namespace CommonUtils
