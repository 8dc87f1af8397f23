#include "core/reserved/string_utils.h"

#include <charconv>

#include "core/debug_util.h"
#include "engine/data/text.h"

using namespace engine;

namespace {

template <class T>
T Read(std::string_view text) {
  T number = 0;
  if (!text.empty() && !ParseNumber(text, number)) DebugUtil::LogError("'{0}' is no number", text);
  return number;
}
bool ReadHex(std::string_view digits, uint32_t& value) {
  auto end = digits.data() + digits.size();
  return !digits.empty() && std::from_chars(digits.data(), end, value, 16).ptr == end;
}

}  // namespace

namespace StringUtils {

int32_t StringToInt(std::string_view text) { return Read<int32_t>(text); }
uint32_t StringToUInt(std::string_view text) { return Read<uint32_t>(text); }
std::vector<int32_t> StringToIntList(std::string_view text) {
  std::vector<int32_t> list;
  for (auto part : Split(text, ',')) list.push_back(StringToInt(part));
  return list;
}
std::vector<int32_t> ParseToIntList(std::string_view text) {
  return text.empty() ? std::vector<int32_t>() : StringToIntList(text);
}
std::vector<std::string> TryParse(std::string_view text, char separator) {
  if (text.empty()) return {};
  auto parts = Split(text, separator);
  return {parts.begin(), parts.end()};
}
std::vector<std::string> ParseToStringList(std::string_view text) { return TryParse(text, '#'); }

Vec3 StringToVector3(std::string_view text, float scale) {
  auto parts = Split(text, ',');
  Vec3 v;
  if (parts.size() < 3 || !ParseNumber(parts[0], v.x) || !ParseNumber(parts[1], v.y) || !ParseNumber(parts[2], v.z)) {
    DebugUtil::LogError("'{0}' is no vector", text);
    return {};
  }
  return v * scale;
}
bool ParsePosAndRot(std::string_view text, Vec3& position, Quat& rotation, float& fov) {
  auto parts = Split(text, ';');
  if (parts.size() != 3 || !ParseNumber(parts[2], fov)) {
    position = {1, 1, 1}, rotation = {}, fov = 55;
    return false;
  }
  position = StringToVector3(parts[0]);
  rotation = Quat::Euler(StringToVector3(parts[1]));
  return true;
}
Color StringToColor(std::string_view rgb) {
  uint32_t value = 0;
  if (rgb.empty()) return {0, 0, 0};
  if (rgb.starts_with("0x") || rgb.starts_with("0X")) rgb.remove_prefix(2);
  if (!ReadHex(rgb, value)) return DebugUtil::LogError("'{0}' is no colour", rgb), Color();
  return Color::Hex(value);
}
std::string UPPER_UNDERLINE_2_UpperCamelCase(std::string_view name) {
  std::string camel;
  for (auto word : Split(name, '_', false)) camel += UpperAscii(word.substr(0, 1)) + LowerAscii(word.substr(1));
  return camel;
}

}  // namespace StringUtils

namespace StringExtension {

bool IsEmptyString(std::string_view text) { return text.empty() || text == "none"; }
bool ToBool(std::string_view text) { return EqualNoCase(Trim(text), "true"); }
float ToFloat(std::string_view text) {
  float number = 0;
  return ParseNumber(text, number) ? number : 0;
}
bool HexToColor(std::string_view digits, Color& color) {
  uint32_t rgb = 0, alpha = 255;
  if (digits.size() < 6 || !ReadHex(digits.substr(0, 6), rgb)) return false;
  if (digits.size() >= 8 && !ReadHex(digits.substr(6, 2), alpha)) return false;
  color = Color::Hex(rgb, float(alpha) / 255);
  return true;
}

}  // namespace StringExtension
