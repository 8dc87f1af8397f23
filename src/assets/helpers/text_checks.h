#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/text.h"

// Checks for texts that players enter, and helpers for texts from tables.
namespace CommonUtils {

// Inserts the values into "{0} of {1}".
template <class... A>
std::string ConnectString(std::string_view format, const A&... values) {
  return engine::Format(format, values...);
}

int32_t StringToInt(std::string_view text);                   // 0, with a line in the log, if it isn't a number
std::vector<int32_t> StringToIntList(std::string_view text);  // "1,2,x" gives 1, 2, 0

bool IsEmail(std::string_view text);
bool ContainsEmoji(std::string_view text);
// Returns true if the regular expression matches anywhere in the text. Both are treated as UTF-16 units:
// "\\ud83c[\\udf00-\\udfff]".
bool IsMatchEmoji(std::string_view text, std::string_view pattern);

// Returns the width of a text: ASCII characters count 1, all others and the question mark 2.
int32_t GetStringLength(std::string_view text);
// Returns the part that begins at byte `start`, up to the width `length`. A wide character at the end may exceed it by
// 1.
std::string GetSubString(std::string_view text, int32_t start, int32_t length);

std::string FirstCharToUpper(std::string_view text);
std::string ReplaceNewLineSpace(std::string_view text);  // replaces blanks by non-breaking ones
int32_t GetVersionCode();                                // of the resources

}  // namespace CommonUtils
