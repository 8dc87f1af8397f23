#include "minigames/common/stroke.h"

#include <algorithm>

using namespace engine;

namespace {

float Side(Vec2 a, Vec2 b, Vec2 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }
bool Cross(Vec2 a, Vec2 b, Vec2 c, Vec2 d) {
  return Side(a, b, c) * Side(a, b, d) < 0 && Side(c, d, a) * Side(c, d, b) < 0;
}

}  // namespace

float Distance(Vec2 p, Vec2 a, Vec2 b) {
  const Vec2 way = b - a;
  const float square = Dot(way, way);
  const float part = square > 0 ? std::clamp(Dot(p - a, way) / square, 0.f, 1.f) : 0;
  return (p - a - way * part).Length();
}
float Distance(Vec2 a, Vec2 b, Vec2 c, Vec2 d) {
  if (Cross(a, b, c, d)) return 0;
  return std::min({Distance(a, c, d), Distance(b, c, d), Distance(c, a, b), Distance(d, a, b)});
}

void Stroke::GoTo(Vec2 end, float step) {
  const Vec2 from = points.back(), way = end - from;
  const float length = way.Length();
  if (length < step) return;
  const int between = int(length / step) - 1;
  for (int i = 1; i <= between; ++i) points.push_back(from + way * (float(i) * step / length));
  points.push_back(end);
}
std::optional<Vec2> Stroke::Meets(const Stroke& other, float distance, size_t from) const {
  for (size_t i = std::max<size_t>(from, 1); i < points.size(); ++i)
    for (size_t k = 1; k < other.points.size(); ++k)
      if (Distance(points[i - 1], points[i], other.points[k - 1], other.points[k]) < distance)
        return (points[i - 1] + points[i]) / 2;
  return std::nullopt;
}
