#include "minigames/scene/scratch_card.h"

#include <algorithm>
#include <numeric>

#include "minigames/common/stroke.h"

using namespace engine;

GAME_COMPONENT(ScratchCard);

void ScratchCard::Fill(float alpha) { alpha_.fill(alpha); }
void ScratchCard::Rub(Vec2 from, Vec2 to, float radius, bool erase) {
  const Rect area = node()->Rectangle()->Area();
  for (int y = 0; y <= kPieces; ++y)
    for (int x = 0; x <= kPieces; ++x) {
      const Vec2 at{area.x + area.width * float(x) / kPieces, area.y + area.height * float(y) / kPieces};
      // Soft at the rim.
      const float rubbed = std::clamp((radius - Distance(at, from, to)) / (radius * 0.3f), 0.f, 1.f);
      float& alpha = alpha_[size_t(y * (kPieces + 1) + x)];
      alpha = erase ? std::min(alpha, 1 - rubbed) : std::max(alpha, rubbed);
    }
}
float ScratchCard::Removed() const { return 1 - std::accumulate(alpha_.begin(), alpha_.end(), 0.f) / float(kCorners); }

void ScratchCard::Paint(Painter& painter, DrawState state, Color tint) const {
  const Sprite* s = (*sprite).get();
  if (!s || !node()->Rectangle()) return;
  state.texture = s->texture.get();
  const Rect area = node()->Rectangle()->Area();
  const Vec2 scale{area.width / s->size.x, area.height / s->size.y};
  const Color own = *color * tint;
  std::array<Vertex, kCorners> corners;
  for (int y = 0; y <= kPieces; ++y)
    for (int x = 0; x <= kPieces; ++x) {
      const size_t i = size_t(y * (kPieces + 1) + x);
      const Vec2 part{float(x) / kPieces, float(y) / kPieces};
      const Vec2 at{area.x + (s->drawn.x + s->drawn.width * part.x) * scale.x,
                    area.y + (s->drawn.y + s->drawn.height * part.y) * scale.y};
      corners[i] = {node()->ToWorld(Vec3(at)),
                    {s->uv.x + s->uv.width * part.x, s->uv.y + s->uv.height * part.y},
                    PackColor(own.WithAlpha(own.a * alpha_[i])),
                    {state.grey, 0}};
    }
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
