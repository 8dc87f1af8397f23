#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

// Parses short texts from tables and servers. Invalid texts give 0, an empty result, or the value named below; nothing
// throws.
namespace StringUtils {

int32_t StringToInt(std::string_view text);
uint32_t StringToUInt(std::string_view text);
std::vector<int32_t> ParseToIntList(std::string_view text);         // "1,,3" gives 1, 0, 3
std::vector<int32_t> StringToIntList(std::string_view text);        // the same, but an empty text gives a single 0
std::vector<std::string> ParseToStringList(std::string_view text);  // separated by '#'
std::vector<std::string> TryParse(std::string_view text, char separator);
engine::Vec3 StringToVector3(std::string_view text, float scale = 0.1f);  // "10,20,30" gives (1, 2, 3)
inline engine::Vec3 StringToVector3Test2(std::string_view text) { return StringToVector3(text, 1); }
// Parses "position;angles;field of view", for example "10,20,30;0,900,0;55". Positions and angles are in tenths. If the
// text is invalid, returns false and sets the position (1, 1, 1), no rotation, and a field of view of 55.
bool ParsePosAndRot(std::string_view text, engine::Vec3& position, engine::Quat& rotation, float& fov);
engine::Color StringToColor(std::string_view rgb);                    // "FF8000"; black if empty, white if invalid
std::string UPPER_UNDERLINE_2_UpperCamelCase(std::string_view name);  // "TMATCH_GAME_WIN" gives "TmatchGameWin"

inline std::string GetDummyString(int32_t length) { return std::string(size_t(length), ' '); }

}  // namespace StringUtils

// Additions to core/text/string_utils.h.
namespace StringExtension {

bool IsEmptyString(std::string_view text);  // true for "none", too
bool ToBool(std::string_view text);
float ToFloat(std::string_view text);  // accepts an exponent, but no thousands separators
// Parses "FF8000", or "FF800080" with alpha in the last two digits. Returns false if the text is neither.
bool HexToColor(std::string_view digits, engine::Color& color);

}  // namespace StringExtension
