#include <algorithm>

#include "engine/draw/text.h"
#include "engine/scene/setting.h"

namespace engine {
namespace {

struct NamedStyle {
  std::string_view name;
  float size, weight, outline, drop;
  uint32_t color, below, ink;  // below: the lower end of the gradient
};
constexpr uint32_t kWhite = 0xFFFFFF, kGreenInk = 0x1B5C14, kRedInk = 0x7C0F26, kBrownInk = 0x6B3414;
constexpr NamedStyle kStyles[] = {
    {"play", 88, 0.020f, 0.075f, 0.060f, kWhite, 0xF4FFD6, kGreenInk},
    {"title", 70, 0.018f, 0.075f, 0.065f, kWhite, 0xFFE3CC, kRedInk},
    {"button", 60, 0.018f, 0.075f, 0.055f, kWhite, kWhite, kGreenInk},
    {"count", 48, 0.016f, 0.095f, 0.050f, kWhite, kWhite, kBrownInk},
    {"tag", 36, 0.014f, 0.095f, 0.050f, kWhite, kWhite, 0x9C4A07},
    {"gold", 42, 0.016f, 0.085f, 0.050f, 0xFFF6B8, 0xFFB52E, 0x8A4208},
    {"counter", 42, 0.010f, 0, 0, kWhite, kWhite, kBrownInk},
    {"body", 38, 0.004f, 0, 0, 0x7A4420, 0x7A4420, kBrownInk},
    {"badge", 32, 0.012f, 0, 0, kWhite, kWhite, kBrownInk},
    {"small", 32, 0.008f, 0, 0, 0x5B2A6E, 0x5B2A6E, kBrownInk},
};
constexpr float kOutlinedSpacing = 0.012f;

}  // namespace

TextStyle FindTextStyle(std::string_view name, std::string_view hue) {
  auto found = std::ranges::find(kStyles, name, &NamedStyle::name);
  if (found == std::end(kStyles)) found = std::ranges::find(kStyles, "body", &NamedStyle::name);
  TextStyle style;
  style.size = found->size;
  style.weight = found->weight;
  style.outline = found->outline;
  style.drop = found->drop;
  style.spacing = found->outline > 0 ? kOutlinedSpacing : 0;
  style.color = Color::Hex(found->color);
  style.below = Color::Hex(found->below);
  style.ink = Color::Hex(found->ink);
  if (!hue.empty()) ParseSetting(std::string(hue).append(".line"), style.ink);
  return style;
}

}  // namespace engine
