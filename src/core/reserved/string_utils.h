#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

// Small texts of tables and servers. What can't be read is 0, empty, or what is said here; nothing throws.
namespace StringUtils {

int32_t StringToInt(std::string_view text);
uint32_t StringToUInt(std::string_view text);
std::vector<int32_t> ParseToIntList(std::string_view text);         // "1,,3" gives 1, 0, 3
std::vector<int32_t> StringToIntList(std::string_view text);        // the same, but of an empty text a single 0
std::vector<std::string> ParseToStringList(std::string_view text);  // between '#'
std::vector<std::string> TryParse(std::string_view text, char separator);
engine::Vec3 StringToVector3(std::string_view text, float scale = 0.1f);  // "10,20,30" in tenths
inline engine::Vec3 StringToVector3Test2(std::string_view text) { return StringToVector3(text, 1); }
// "x,y,z;angles;field of view", the first two in tenths. False: the place is 1, 1, 1, unturned, and the field 55.
bool ParsePosAndRot(std::string_view text, engine::Vec3& position, engine::Quat& rotation, float& fov);
engine::Color StringToColor(std::string_view rgb);                    // "FF8000"; white when it is none
std::string UPPER_UNDERLINE_2_UpperCamelCase(std::string_view name);  // "TMATCH_GAME_WIN" gives "TmatchGameWin"

inline std::string GetDummyString(int32_t length) { return std::string(size_t(length), ' '); }

}  // namespace StringUtils

// More of core/text/string_utils.h.
namespace StringExtension {

bool IsEmptyString(std::string_view text);  // also "none"
bool ToBool(std::string_view text);
float ToFloat(std::string_view text);  // with an exponent, without separators
// "FF8000" or "FF800080", the last two digits its alpha. False: it is neither.
bool HexToColor(std::string_view digits, engine::Color& color);

}  // namespace StringExtension
