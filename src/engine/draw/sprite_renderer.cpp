#include "engine/draw/sprite_renderer.h"

#include <algorithm>

#include "engine/physics/triangulate.h"

namespace engine {

GAME_COMPONENT(SpriteRenderer);
GAME_COMPONENT(SpriteMask);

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
  Vec2 middle = low + whole * 0.5f;  // outlines are relative to the middle
  return InsideOutlines(s.outlines, {(at.x - middle.x) * s.size.x / whole.x, (at.y - middle.y) * s.size.y / whole.y});
}
Bounds SpriteRenderer::WorldBounds() const {
  if (!*sprite) return Drawable::WorldBounds();
  Vec2 whole = Size() / *units, low = -(whole * (*sprite)->pivot);
  Mat4 place = Place();
  Vec3 from{1e30f, 1e30f, 1e30f}, to = -from;
  for (Vec2 corner : {low, low + Vec2{whole.x, 0}, low + Vec2{0, whole.y}, low + whole}) {
    Vec3 at = place.Point(Vec3(corner));
    from = {std::min(from.x, at.x), std::min(from.y, at.y), std::min(from.z, at.z)};
    to = {std::max(to.x, at.x), std::max(to.y, at.y), std::max(to.z, at.z)};
  }
  return {(from + to) / 2, (to - from) / 2};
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

}  // namespace engine
