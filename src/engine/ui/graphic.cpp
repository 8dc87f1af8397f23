#include "engine/ui/graphic.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

#include "engine/draw/nine_slice.h"
#include "engine/physics/triangulate.h"

namespace engine {

GAME_COMPONENT(Image);
GAME_COMPONENT(RawImage);
GAME_COMPONENT(TouchField);

bool ParseSetting(std::string_view text, std::shared_ptr<Texture>& texture) {
  texture = text.empty() ? nullptr : LoadAsset<Texture>(text);
  return text.empty() || texture;
}
bool ParseSetting(std::string_view text, Fill& fill) {
  constexpr std::string_view kNames[] = {"whole", "right", "left", "up", "down", "round"};
  for (size_t i = 0; i < std::size(kNames); ++i)
    if (kNames[i] == text) return fill = Fill(i), true;
  return false;
}

bool Graphic::Contains(Vec2 local) const { return node()->Rectangle() && node()->Rectangle()->Area().Contains(local); }

namespace {

// A picture that is stretched over a rectangle.
struct Pane {
  const Mat4& world;
  Rect to, uv;
  uint32_t color;
  Vec2 extra;
  Vertex At(float x, float y) const {  // 0 to 1 from the lower left corner
    return {world.Point({to.x + x * to.width, to.y + y * to.height}),
            {uv.x + x * uv.width, uv.y + y * uv.height},
            color,
            extra};
  }
};
void PaintWhole(Painter& painter, const DrawState& state, const Pane& pane) {
  painter.Quad(state, {pane.At(0, 0), pane.At(0, 1), pane.At(1, 1), pane.At(1, 0)});
}
// Paints a sector of the picture that begins at the top and grows clockwise.
void PaintSector(Painter& painter, const DrawState& state, const Pane& pane, float shown) {
  constexpr float kPi = std::numbers::pi_v<float>;
  Vertex fan[7];  // the middle, both ends, and up to four corners
  uint16_t indices[15];
  size_t corners = 0, count = 0;
  auto edge = [&](float angle) {
    float x = std::sin(angle), y = std::cos(angle), out = 1 / std::max(std::abs(x), std::abs(y));
    fan[corners++] = pane.At((x * out + 1) / 2, (y * out + 1) / 2);
  };
  fan[corners++] = pane.At(0.5f, 0.5f);
  float end = shown * 2 * kPi;
  edge(0);
  for (int corner = 1; corner < 8; corner += 2)
    if (float angle = float(corner) * kPi / 4; angle < end) edge(angle);
  edge(end);
  for (size_t i = 2; i < corners; ++i)
    for (size_t k : {size_t(0), i - 1, i}) indices[count++] = uint16_t(k);
  painter.Triangles(state, {fan, corners}, {indices, count});
}
// Returns the texture coordinates of `part` if the rectangle `whole` shows all of uv.
Rect Inside(const Rect& uv, const Rect& whole, const Rect& part) {
  return {uv.x + (part.x - whole.x) / whole.width * uv.width, uv.y + (part.y - whole.y) / whole.height * uv.height,
          part.width / whole.width * uv.width, part.height / whole.height * uv.height};
}

}  // namespace

void Image::Paint(Painter& painter, DrawState state, Color tint) const {
  const UIRect* rect = node()->Rectangle();
  if (!rect) return;
  Rect area = rect->Area();
  const Sprite* s = (*sprite).get();
  uint32_t packed = PackColor(*color * tint);
  const Vec2 extra{std::max(*grey, state.grey), flash};
  if (glow) state.ink = Ink::Glow;
  if (!s) return PaintFilled(painter, state, area, {}, packed, extra);
  state.texture = s->texture.get();
  if (s->size.x <= 0 || s->size.y <= 0 || area.width <= 0 || area.height <= 0) return;
  if (s->Sliced() && *fill == Fill::Whole && !keep && !cover) {
    NineSlice shape(*s, area, node()->World(), packed, extra);
    return painter.Triangles(state, shape.Corners(), shape.Indices());
  }
  Vec2 scale{area.width / s->size.x, area.height / s->size.y};
  Rect uv = s->uv;
  Rect drawn = s->drawn;
  if (keep || cover) {
    float even = keep ? std::min(scale.x, scale.y) : std::max(scale.x, scale.y);
    Vec2 size = s->size * even, at = area.Center() - size / 2;
    Rect whole{at.x + drawn.x * even, at.y + drawn.y * even, drawn.width * even, drawn.height * even};
    if (keep) return PaintFilled(painter, state, whole, uv, packed, extra);
    return PaintFilled(painter, state, area, Inside(uv, whole, area), packed, extra);
  }
  PaintFilled(painter, state,
              {area.x + drawn.x * scale.x, area.y + drawn.y * scale.y, drawn.width * scale.x, drawn.height * scale.y},
              uv, packed, extra);
}

void Image::PaintFilled(Painter& painter, const DrawState& state, Rect to, Rect uv, uint32_t c, Vec2 extra) const {
  Pane pane{node()->World(), to, uv, c, extra};
  float shown = std::clamp(*part, 0.f, 1.f);
  if (*fill == Fill::Whole || shown >= 1) return PaintWhole(painter, state, pane);
  if (shown <= 0) return;
  switch (*fill) {
    case Fill::Right:
      pane.to.width *= shown;
      break;
    case Fill::Up:
      pane.to.height *= shown;
      break;
    case Fill::Left:
      pane.to = {to.x + to.width * (1 - shown), to.y, to.width * shown, to.height};
      break;
    case Fill::Down:
      pane.to = {to.x, to.y + to.height * (1 - shown), to.width, to.height * shown};
      break;
    default:
      return PaintSector(painter, state, pane, shown);
  }
  if (uv.width > 0) pane.uv = Inside(uv, to, pane.to);
  PaintWhole(painter, state, pane);
}

bool Image::Contains(Vec2 local) const {
  if (!Graphic::Contains(local)) return false;
  if (!by_shape || !*sprite || (*sprite)->outlines.empty()) return true;
  Rect area = node()->Rectangle()->Area();
  Vec2 size = (*sprite)->size;
  return InsideOutlines((*sprite)->outlines, {(local.x - area.Center().x) * size.x / area.width,
                                              (local.y - area.Center().y) * size.y / area.height});
}

void RawImage::Paint(Painter& painter, DrawState state, Color tint) const {
  const Texture* shown = (*texture).get();
  if (!shown || !node()->Rectangle()) return;
  state.texture = shown;
  Rect area = node()->Rectangle()->Area(), part = uv;
  if (cover && area.width > 0 && area.height > 0) {
    float wide = area.width / float(shown->Width()), high = area.height / float(shown->Height());
    Vec2 seen{std::min(wide / high, 1.f), std::min(high / wide, 1.f)};
    part = {uv.x + uv.width * (1 - seen.x) / 2, uv.y + uv.height * (1 - seen.y) / 2, uv.width * seen.x,
            uv.height * seen.y};
  }
  PaintWhole(painter, state, {node()->World(), area, part, PackColor(*color * tint), {state.grey, 0}});
}

}  // namespace engine
