#include "minigames/scene/scratch_card.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "engine/object/log.h"
#include "engine/physics/triangulate.h"
#include "minigames/common/stroke.h"

using namespace engine;

GAME_COMPONENT(ScratchCard);

Vec2 ScratchCard::Corner(size_t i, const Rect& area) {
  const Vec2 part = Vec2{float(i % (kPieces + 1)), float(i / (kPieces + 1))} / kPieces;
  return {area.x + area.width * part.x, area.y + area.height * part.y};
}

void ScratchCard::Fill(float alpha) {
  alpha_.fill(alpha);
  const Sprite* s = (*sprite).get();
  for (size_t i = 0; s && i < kCorners; ++i) seen_[i] = InsideOutlines(s->outlines, Corner(i, s->drawn) - s->size / 2);
  if (seen_.any()) return;
  LogFault("a scratch card's picture has no outlines: " + node()->Name());
  seen_.set();
}
void ScratchCard::Rub(Vec2 from, Vec2 to, float radius, bool erase) {
  const Rect shown = Shown();
  for (size_t i = 0; i < kCorners; ++i) {
    // Soft at the rim.
    const float rubbed = std::clamp((radius - Distance(Corner(i, shown), from, to)) / (radius * 0.3f), 0.f, 1.f);
    alpha_[i] = erase ? std::min(alpha_[i], 1 - rubbed) : std::max(alpha_[i], rubbed);
  }
}
float ScratchCard::Removed() const {
  float left = 0;
  for (size_t i = 0; i < kCorners; ++i)
    if (seen_[i]) left += alpha_[i];
  return 1 - left / float(seen_.count());
}
Vec2 ScratchCard::FindRemaining(bool erase) const {
  const Rect shown = Shown();
  std::vector<Vec2> left;
  for (size_t i = 0; i < kCorners; ++i)
    if (seen_[i] && (alpha_[i] > 0.5f) == erase) left.push_back(Corner(i, shown));
  if (left.empty()) return shown.Center();
  const Vec2 middle = std::accumulate(left.begin(), left.end(), Vec2()) / float(left.size());
  // The middle itself may be done already, so take the nearest point that isn't.
  return *std::ranges::min_element(left, {}, [&](Vec2 at) { return (at - middle).Length(); });
}

Rect ScratchCard::Shown() const {
  const Rect area = node()->Rectangle()->Area();
  const Sprite* s = (*sprite).get();
  if (!s) return area;
  const Vec2 scale{area.width / s->size.x, area.height / s->size.y};
  return {area.x + s->drawn.x * scale.x, area.y + s->drawn.y * scale.y, s->drawn.width * scale.x,
          s->drawn.height * scale.y};
}

void ScratchCard::Paint(Painter& painter, DrawState state, Color tint) const {
  const Sprite* s = (*sprite).get();
  if (!s || !node()->Rectangle()) return;
  state.texture = s->texture.get();
  const Rect shown = Shown();
  const Color own = *color * tint;
  std::array<Vertex, kCorners> corners;
  for (size_t i = 0; i < kCorners; ++i)
    corners[i] = {node()->ToWorld(Vec3(Corner(i, shown))),
                  Corner(i, s->uv),
                  PackColor(own.WithAlpha(own.a * alpha_[i])),
                  {state.grey, 0}};
  std::array<uint16_t, size_t(kPieces) * kPieces * 6> indices;
  size_t count = 0;
  for (int y = 0; y < kPieces; ++y)
    for (int x = 0; x < kPieces; ++x) {
      const auto low = uint16_t(y * (kPieces + 1) + x), high = uint16_t(low + kPieces + 1);
      for (uint16_t index : {low, high, uint16_t(high + 1), low, uint16_t(high + 1), uint16_t(low + 1)})
        indices[count++] = index;
    }
  painter.Triangles(state, corners, indices);
}
