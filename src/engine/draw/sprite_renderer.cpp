#include "engine/draw/sprite_renderer.h"

#include <algorithm>

#include "engine/physics/triangulate.h"

namespace engine {

GAME_COMPONENT(SpriteRenderer);
GAME_COMPONENT(SpriteMask);
GAME_COMPONENT(LineRenderer);

bool ParseSetting(std::string_view text, MaskUse& use) {
  if (text != "none" && text != "inside" && text != "outside") return false;
  use = text == "none" ? MaskUse::None : text == "inside" ? MaskUse::Inside : MaskUse::Outside;
  return true;
}

namespace {
std::vector<SpriteMask*>& Masks() {
  static auto* masks = new std::vector<SpriteMask*>;
  return *masks;
}
}  // namespace

const std::vector<SpriteMask*>& SpriteMask::All() { return Masks(); }
void SpriteMask::OnEnabled() { Masks().push_back(this); }
void SpriteMask::OnDisabled() { std::erase(Masks(), this); }
NineSlice SpriteMask::Shape() const {
  const Sprite& s = **sprite;
  Mat4 place = node()->World() * Mat4::Placement({}, {}, {units, units, 1});
  return {s, {-s.size.x * s.pivot.x, -s.size.y * s.pivot.y, s.size.x, s.size.y}, place, 0xFFFFFFFF, {}};
}

Vec2 SpriteRenderer::Size() const {
  if (!*sprite) return {};
  Vec2 own = (*sprite)->size, set = *size;
  return Vec2{set.x > 0 ? set.x : own.x, set.y > 0 ? set.y : own.y} * *units;
}
Mat4 SpriteRenderer::Place() const {
  return node()->World() * Mat4::Placement({}, {}, {flip_x ? -units : *units, flip_y ? -units : *units, 1});
}
bool SpriteRenderer::Contains(Vec3 world) const {
  if (!*sprite) return false;
  const Sprite& s = **sprite;
  Vec2 at = Place().Inverse().Point(world).xy(), whole = Size() / *units;
  Vec2 low = -(whole * s.pivot);
  if (s.outlines.empty()) return Rect{low.x, low.y, whole.x, whole.y}.Contains(at);
  Vec2 middle = low + whole * 0.5f;  // outlines are drawn around the middle
  return InsideOutlines(s.outlines, {(at.x - middle.x) * s.size.x / whole.x, (at.y - middle.y) * s.size.y / whole.y});
}
void SpriteRenderer::Paint(Painter& painter) {
  if (!*sprite || (*color).a <= 0) return;
  const Sprite& s = **sprite;
  Vec2 whole = Size() / *units;
  NineSlice shape(s, {-whole.x * s.pivot.x, -whole.y * s.pivot.y, whole.x, whole.y}, Place(), PackColor(color),
                  {grey, flash});
  DrawState state;
  state.texture = s.texture.get();
  state.material = (*material).get();
  if (*mask != MaskUse::None) {
    state.mask = painter.SceneMask(WholeOrder());
    state.outside = *mask == MaskUse::Outside;
  }
  painter.Triangles(state, shape.Corners(), shape.Indices());
}

void LineRenderer::Paint(Painter& painter) {
  size_t count = points.size();
  if (count < 2 || *width <= 0) return;
  static std::vector<Vertex> corners;
  static std::vector<uint16_t> indices;
  corners.clear();
  indices.clear();
  float last_width = *end_width < 0 ? *width : *end_width;
  size_t pieces = closed ? count : count - 1;
  for (size_t i = 0; i <= pieces; ++i) {
    Vec3 at = points[i % count];
    Vec3 before = closed || i > 0 ? points[(i + count - 1) % count] : at,
         after = closed || i < pieces ? points[(i + 1) % count] : at;
    Vec3 in = Normalized(at - before), out = Normalized(after - at);
    Vec3 along = Normalized(in + out);
    if (along == Vec3()) along = in;
    // At a bend the edge reaches further, but never into a spike.
    float bend = std::max(Dot(along, in == Vec3() ? out : in), 0.5f);
    float part = float(i) / float(pieces);
    Vec3 side = Vec3{-along.y, along.x, 0} * (Lerp(*width, last_width, part) / 2 / bend);
    uint32_t packed = PackColor(fades ? Lerp(*color, *end_color, part) : *color);
    corners.push_back({at - side, {}, packed, {}});
    corners.push_back({at + side, {}, packed, {}});
    if (!i) continue;
    auto k = uint16_t(i * 2);
    for (int c : {k - 2, k - 1, k + 1, k + 1, k + 0, k - 2}) indices.push_back(uint16_t(c));
  }
  painter.Triangles({}, corners, indices);
}

}  // namespace engine
