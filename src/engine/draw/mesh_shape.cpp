#include "engine/draw/mesh_shape.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace engine {

void MeshShape::Measure() {
  hull_.clear();
  if (corners.empty()) return;
  auto isDetail = [this](uint16_t corner) { return corners[corner].hue != std::floor(corners[corner].hue); };
  std::vector<uint16_t> details;
  size_t kept = 0;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    auto at = triangles.begin() + std::ptrdiff_t(i);
    if (isDetail(*at))
      details.insert(details.end(), at, at + 3);
    else
      kept = size_t(std::copy(at, at + 3, triangles.begin() + std::ptrdiff_t(kept)) - triangles.begin());
  }
  std::copy(details.begin(), details.end(), triangles.begin() + std::ptrdiff_t(kept));
  casting = kept;
  Vec3 low = corners[0].at, high = low;
  for (auto& c : corners) {
    low = {std::min(low.x, c.at.x), std::min(low.y, c.at.y), std::min(low.z, c.at.z)};
    high = {std::max(high.x, c.at.x), std::max(high.y, c.at.y), std::max(high.z, c.at.z)};
  }
  bounds = {(low + high) / 2, (high - low) / 2};
}
float MeshShape::Meets(Vec3 from, Vec3 way) const {
  float nearest = 2;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    Vec3 corner = corners[triangles[i]].at;
    Vec3 one = corners[triangles[i + 1]].at - corner, other = corners[triangles[i + 2]].at - corner;
    // The point of the triangle is corner + one * u + other * v.
    Vec3 across = Cross(way, other), start = from - corner, up = Cross(start, one);
    float scale = Dot(one, across);
    if (scale == 0) continue;
    float u = Dot(start, across) / scale, v = Dot(way, up) / scale, at = Dot(other, up) / scale;
    if (u >= 0 && v >= 0 && u + v <= 1 && at >= 0) nearest = std::min(nearest, at);
  }
  return nearest;
}
const std::vector<Vec3>& MeshShape::Hull() const {
  constexpr int kDirections = 160;
  constexpr size_t kMost = 32;
  constexpr float kClose = 0.06f;  // how far the hull may fall short, relative to the size
  if (!hull_.empty() || corners.empty()) return hull_;
  struct Direction {
    Vec3 way, furthest;
    float missing;  // how far the hull falls short of the furthest corner
  };
  std::vector<Direction> directions(kDirections);
  for (int i = 0; i < kDirections; ++i) {  // spread evenly along a spiral around a ball
    float y = 1 - (2 * float(i) + 1) / kDirections, r = std::sqrt(1 - y * y), turn = 2.39996f * float(i);
    Vec3 way{r * std::cos(turn), y, r * std::sin(turn)};
    auto least = [&](auto& a, auto& b) { return Dot(a.at, way) < Dot(b.at, way); };
    directions[size_t(i)] = {way, std::max_element(corners.begin(), corners.end(), least)->at, 1e9f};
  }
  const float close = kClose * bounds.extents.Length();
  while (hull_.size() < kMost) {
    auto worst =
        std::max_element(directions.begin(), directions.end(), [](auto& a, auto& b) { return a.missing < b.missing; });
    if (worst->missing < close) break;
    Vec3 added = hull_.emplace_back(worst->furthest);
    for (auto& d : directions) d.missing = std::min(d.missing, Dot(d.furthest - added, d.way));
  }
  return hull_;
}

}  // namespace engine
