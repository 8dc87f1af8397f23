#include "outline.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;

namespace {

constexpr float kSpeck = 24;  // smaller areas are ignored, in pixels

float Area(const std::vector<Vec2>& loop) {
  float area = 0;
  for (size_t i = 0; i < loop.size(); ++i) {
    Vec2 a = loop[i], b = loop[(i + 1) % loop.size()];
    area += a.x * b.y - a.y * b.x;
  }
  return area / 2;
}
float DistanceTo(Vec2 p, Vec2 a, Vec2 b) {
  Vec2 along = b - a, to = p - a;
  float length = along.Length();
  return length > 0 ? std::abs(along.x * to.y - along.y * to.x) / length : to.Length();
}
// Keeps the point that is farthest from the line, then does the same on both sides of it.
void Simplify(const std::vector<Vec2>& from, size_t first, size_t last, float tolerance, std::vector<Vec2>& to) {
  size_t furthest = first;
  float most = tolerance;
  for (size_t i = first + 1; i < last; ++i)
    if (float d = DistanceTo(from[i], from[first], from[last]); d > most) most = d, furthest = i;
  if (furthest == first) return to.push_back(from[first]);
  Simplify(from, first, furthest, tolerance, to);
  Simplify(from, furthest, last, tolerance, to);
}

}  // namespace

std::vector<std::vector<Vec2>> TraceOutlines(const std::vector<float>& alpha, int width, int height, float tolerance) {
  auto inside = [&](int x, int y) {
    return x >= 0 && y >= 0 && x < width && y < height && alpha[size_t(y * width + x)] >= 0.5f;
  };
  // The steps along the edges of pixels, stored at the corner where they start, one bit each: right, down, left, up.
  constexpr int kX[] = {1, 0, -1, 0}, kY[] = {0, 1, 0, -1};
  const int wide = width + 1;
  std::vector<uint8_t> steps(size_t(wide * (height + 1)));
  auto at = [&](int x, int y) -> uint8_t& { return steps[size_t(y * wide + x)]; };
  for (int y = 0; y <= height; ++y)
    for (int x = 0; x <= width; ++x) {
      if (inside(x, y) && !inside(x, y - 1)) at(x, y) |= 1;          // along the upper edge
      if (inside(x - 1, y) && !inside(x, y)) at(x, y) |= 2;          // down the right edge
      if (inside(x - 1, y - 1) && !inside(x - 1, y)) at(x, y) |= 4;  // back along the lower edge
      if (inside(x, y - 1) && !inside(x - 1, y - 1)) at(x, y) |= 8;  // up the left edge
    }
  std::vector<std::vector<Vec2>> loops;
  for (int y = 0; y <= height; ++y)
    for (int x = 0; x <= width; ++x)
      while (at(x, y)) {
        std::vector<Vec2> loop;
        int px = x, py = y, direction = 3;
        do {
          // Takes the sharpest turn to the right, so that shapes that touch at a corner stay separate.
          int turn = 1;
          while (turn > -3 && !(at(px, py) >> ((direction + turn + 4) % 4) & 1)) --turn;
          direction = (direction + turn + 4) % 4;
          at(px, py) &= uint8_t(~(1 << direction));
          loop.push_back({float(px), float(py)});
          px += kX[direction], py += kY[direction];
        } while (px != x || py != y);
        if (std::abs(Area(loop)) < kSpeck) continue;
        // Simplifies the loop in two parts: to the point farthest from its start, and back.
        auto far = std::max_element(loop.begin(), loop.end(),
                                    [&](Vec2 a, Vec2 b) { return (a - loop[0]).Length() < (b - loop[0]).Length(); });
        auto middle = size_t(far - loop.begin());
        loop.push_back(loop[0]);
        std::vector<Vec2> simple;
        Simplify(loop, 0, middle, tolerance, simple);
        Simplify(loop, middle, loop.size() - 1, tolerance, simple);
        if (simple.size() > 2) loops.push_back(std::move(simple));
      }
  return loops;
}
