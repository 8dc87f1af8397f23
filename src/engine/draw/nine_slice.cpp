#include "engine/draw/nine_slice.h"

#include <algorithm>
#include <array>

namespace engine {
namespace {

// The extent of a sprite along x or y, and where it is drawn.
struct Side {
  float from, length;        // of the area
  float size;                // the sprite's
  float drawn, drawnLength;  // the visible part, relative to the sprite's start
  float uv, uvLength;
  float low, high;  // edges that keep their size
};
using Cuts = std::array<float, 4>;

void Stretch(const Side& s, Cuts& at, Cuts& uv) {
  float scale = s.length / s.size;
  at[0] = s.from + s.drawn * scale;
  at[1] = at[0] + s.drawnLength * scale;
  uv[0] = s.uv;
  uv[1] = s.uv + s.uvLength;
}
// The outline and shadow, which lie beyond the sprite's size, keep their width, too.
void Slice(const Side& s, float shrink, Cuts& at, Cuts& uv) {
  float beyond = s.drawn + s.drawnLength - s.size, end = s.from + s.length, perUnit = s.uvLength / s.drawnLength;
  at = {s.from + s.drawn * shrink, s.from + s.low * shrink, end - s.high * shrink, end + beyond * shrink};
  uv = {s.uv, s.uv + (s.low - s.drawn) * perUnit, s.uv + s.uvLength - (beyond + s.high) * perUnit, s.uv + s.uvLength};
}

}  // namespace

NineSlice::NineSlice(const Sprite& s, Rect area, const Mat4& place, uint32_t color, Vec2 extra) {
  if (s.size.x <= 0 || s.size.y <= 0 || s.drawn.width <= 0 || s.drawn.height <= 0) return;
  Side across{area.x, area.width, s.size.x, s.drawn.x, s.drawn.width, s.uv.x, s.uv.width, s.left, s.right};
  Side up{area.y, area.height, s.size.y, s.drawn.y, s.drawn.height, s.uv.y, s.uv.height, s.bottom, s.top};
  Cuts x, y, u, v;
  size_t cuts = s.Sliced() ? 4 : 2;
  if (s.Sliced()) {
    float shrink = std::min({1.f, area.width / (s.left + s.right + 0.01f), area.height / (s.bottom + s.top + 0.01f)});
    Slice(across, shrink, x, u);
    Slice(up, shrink, y, v);
  } else {
    Stretch(across, x, u);
    Stretch(up, y, v);
  }
  for (size_t j = 0; j < cuts; ++j)
    for (size_t i = 0; i < cuts; ++i)
      corners_[cornerCount_++] = {place.Point({x[i], y[j]}), {u[i], v[j]}, color, extra};
  for (size_t j = 0; j + 1 < cuts; ++j)
    for (size_t i = 0; i + 1 < cuts; ++i) {
      size_t a = j * cuts + i;
      for (size_t k : {a, a + cuts, a + cuts + 1, a + cuts + 1, a + 1, a}) indices_[indexCount_++] = uint16_t(k);
    }
}

}  // namespace engine
