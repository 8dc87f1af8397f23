#include "engine/draw/nine_slice.h"

#include <algorithm>

namespace engine {

NineSlice::NineSlice(const Sprite& s, Rect area, const Mat4& place, uint32_t color, Vec2 extra) {
  if (s.size.x <= 0 || s.size.y <= 0 || s.drawn.width <= 0 || s.drawn.height <= 0) return;
  float x[4], y[4], u[4], v[4];
  size_t steps = 4;
  if (!s.Sliced()) {
    steps = 2;
    Vec2 scale{area.width / s.size.x, area.height / s.size.y};
    x[0] = area.x + s.drawn.x * scale.x, x[1] = x[0] + s.drawn.width * scale.x;
    y[0] = area.y + s.drawn.y * scale.y, y[1] = y[0] + s.drawn.height * scale.y;
    u[0] = s.uv.x, u[1] = s.uv.Right(), v[0] = s.uv.y, v[1] = s.uv.Top();
  } else {
    float shrink = std::min({1.f, area.width / (s.left + s.right + 0.01f), area.height / (s.bottom + s.top + 0.01f)});
    float over_right = s.drawn.Right() - s.size.x, over_top = s.drawn.Top() - s.size.y;
    x[0] = area.x + s.drawn.x * shrink, x[1] = area.x + s.left * shrink;
    x[2] = area.Right() - s.right * shrink, x[3] = area.Right() + over_right * shrink;
    y[0] = area.y + s.drawn.y * shrink, y[1] = area.y + s.bottom * shrink;
    y[2] = area.Top() - s.top * shrink, y[3] = area.Top() + over_top * shrink;
    float in_x = s.uv.width / s.drawn.width, in_y = s.uv.height / s.drawn.height;
    u[0] = s.uv.x, u[1] = s.uv.x + (s.left - s.drawn.x) * in_x;
    u[2] = s.uv.Right() - (over_right + s.right) * in_x, u[3] = s.uv.Right();
    v[0] = s.uv.y, v[1] = s.uv.y + (s.bottom - s.drawn.y) * in_y;
    v[2] = s.uv.Top() - (over_top + s.top) * in_y, v[3] = s.uv.Top();
  }
  for (size_t j = 0; j < steps; ++j)
    for (size_t i = 0; i < steps; ++i)
      corners_[corner_count_++] = {place.Point({x[i], y[j]}), {u[i], v[j]}, color, extra};
  for (size_t j = 0; j + 1 < steps; ++j)
    for (size_t i = 0; i + 1 < steps; ++i) {
      size_t a = j * steps + i;
      for (size_t k : {a, a + steps, a + steps + 1, a + steps + 1, a + 1, a}) indices_[index_count_++] = uint16_t(k);
    }
}

}  // namespace engine
