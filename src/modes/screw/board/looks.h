#pragma once
#include <string>
#include <string_view>
#include "core/enums/screw.h"
#include "engine/draw/sprite_renderer.h"

// How the parts of a screw board are drawn: pictures in the hues of the palette, one above the other.

std::string_view HueOf(ColorType color);
engine::Color ShadeOf(ColorType color, std::string_view step);  // light, base, shade, line
std::string_view PictureOf(ScrewShape shape);

// What has a higher order lies above. Each layer of panels has kLayer orders.
namespace ScrewOrder {
constexpr int32_t kTray = -100, kLayer = 1000, kRow = 20000, kFlying = 25000;
// Within a layer, counted from the layer's first order.
constexpr int32_t kShadow = 1, kEdge = 2, kPanel = 3, kRim = 4, kThread = 5, kHead = 6, kMark = 7;
}  // namespace ScrewOrder

// Adds a picture on a node of its own. The board's camera sees it.
engine::Ref<engine::SpriteRenderer> Show(engine::Ref<engine::Node> parent, const char* name, std::string_view picture,
                                         int32_t order, engine::Vec2 at = {});
