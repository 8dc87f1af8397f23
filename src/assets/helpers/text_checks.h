#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What players write, and texts of tables.
namespace CommonUtils {

int32_t StringToInt(std::string_view text);                   // 0 with a line in the log for what is no number
std::vector<int32_t> StringToIntList(std::string_view text);  // "1,2,x" gives 1, 2, 0

bool IsEmail(std::string_view text);
bool ContainsEmoji(std::string_view text);

// How much room a text takes: letters of the Latin alphabet 1, all others 2, the question mark, too.
int32_t GetStringLength(std::string_view text);
// From that byte on, up to that width. A wide character may pass it by one.
std::string GetSubString(std::string_view text, int32_t start, int32_t length);

std::string FirstCharToUpper(std::string_view text);
std::string ReplaceNewLineSpace(std::string_view text);  // with blanks that don't break the line
int32_t GetVersionCode();                                // of the resources

}  // namespace CommonUtils
