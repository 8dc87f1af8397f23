#include "engine/scene/setting.h"

#include <charconv>
#include <cmath>

namespace engine {
namespace {

// Reads at most as many numbers as there is room for. Returns how many, or -1 if the text contains anything else,
// including more numbers, "inf" or "nan".
int Numbers(std::string_view text, float* to, int room) {
  int count = 0;
  const char* at = text.data();
  const char* end = at + text.size();
  while (true) {
    while (at < end && (*at == ' ' || *at == ',')) ++at;
    if (at == end) return count;
    if (count == room) return -1;
    auto read = std::from_chars(at, end, to[count]);
    if (read.ec != std::errc() || !std::isfinite(to[count])) return -1;
    at = read.ptr;
    ++count;
  }
}

struct Hue {
  std::string_view name;
  uint32_t light, base, shade, line;
};
constexpr Hue kHues[] = {
    {"gold", 0xFFE873, 0xFFC31F, 0xF59211, 0x9C4A07},   {"orange", 0xFFC274, 0xFF9233, 0xEA6312, 0x8E310A},
    {"red", 0xFF8F7C, 0xF5473F, 0xCB2433, 0x7C0F26},    {"pink", 0xFFB3D3, 0xFF6FAA, 0xDD4089, 0x861B54},
    {"purple", 0xCDA8FF, 0x9B66F6, 0x6F3DD2, 0x3D1C86}, {"lilac", 0xF2CBFF, 0xDB9BF5, 0xAE62D4, 0x612786},
    {"blue", 0x8FDCFF, 0x35A8FA, 0x1A74DE, 0x0D3E8E},   {"teal", 0x8DF2DD, 0x2DCFB6, 0x129C93, 0x06575C},
    {"green", 0xC3F26C, 0x70D12F, 0x3BA11C, 0x1B5C14},  {"brown", 0xE8B583, 0xBD7A49, 0x8F522E, 0x4F2716},
    {"cream", 0xFFFEF8, 0xFFF2D9, 0xF4D7A6, 0x9A683A},  {"steel", 0xFFFFFF, 0xD3E0F4, 0x97ACCD, 0x3F5379},
};

}  // namespace

bool ParseSetting(std::string_view text, bool& value) {
  if (text != "true" && text != "false") return false;
  value = text == "true";
  return true;
}
bool ParseSetting(std::string_view text, int32_t& value) {
  auto read = std::from_chars(text.data(), text.data() + text.size(), value);
  return read.ec == std::errc() && read.ptr == text.data() + text.size();
}
bool ParseSetting(std::string_view text, float& value) {
  float v = 0;
  if (Numbers(text, &v, 1) != 1) return false;
  value = v;
  return true;
}
bool ParseSetting(std::string_view text, std::string& value) {
  value = text;
  return true;
}
bool ParseSetting(std::string_view text, Vec2& value) {
  float v[2];
  int count = Numbers(text, v, 2);
  if (count < 1) return false;
  value = {v[0], count == 1 ? v[0] : v[1]};
  return true;
}
bool ParseSetting(std::string_view text, Vec3& value) {
  float v[3] = {0, 0, value.z};  // two numbers leave z as it is, because nothing can be touched below a scale of 0
  int count = Numbers(text, v, 3);
  if (count < 1) return false;
  value = count == 1 ? Vec3{v[0], v[0], v[0]} : Vec3{v[0], v[1], v[2]};
  return true;
}
bool ParseSetting(std::string_view text, Color& value) {
  if (text.starts_with('#')) {
    uint32_t bits = 0;
    auto read = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (read.ptr != text.data() + text.size()) return false;
    if (text.size() == 7) return value = Color::Hex(bits), true;
    if (text.size() == 9) return value = Color::Hex(bits >> 8, float(bits & 255) / 255), true;
    return false;
  }
  if (text == "white") return value = {}, true;
  auto dot = text.find('.');
  auto step = dot == text.npos ? "base" : text.substr(dot + 1);
  for (auto& hue : kHues)
    if (hue.name == text.substr(0, dot)) {
      value = Color::Hex(step == "light"   ? hue.light
                         : step == "shade" ? hue.shade
                         : step == "line"  ? hue.line
                                           : hue.base);
      return true;
    }
  return false;
}

}  // namespace engine
