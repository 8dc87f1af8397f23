#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Checks for texts that players enter.
namespace CommonUtils {

bool IsEmail(std::string_view text);
bool ContainsEmoji(std::string_view text);

// Returns the width of a text: ASCII characters count 1, all others and the question mark 2.
int32_t GetStringLength(std::string_view text);
// Returns the part that begins at byte `start`, up to the width `length`. A wide character at the end may exceed it by
// 1.
std::string GetSubString(std::string_view text, int32_t start, int32_t length);

std::string ReplaceNewLineSpace(std::string_view text);  // replaces blanks by non-breaking ones

}  // namespace CommonUtils
