#include "engine/draw/mesh_shape.h"

#include <algorithm>

namespace engine {

void MeshShape::Measure() {
  if (corners.empty()) return;
  Vec3 low = corners[0].at, high = low;
  for (auto& c : corners) {
    low = {std::min(low.x, c.at.x), std::min(low.y, c.at.y), std::min(low.z, c.at.z)};
    high = {std::max(high.x, c.at.x), std::max(high.y, c.at.y), std::max(high.z, c.at.z)};
  }
  bounds = {(low + high) / 2, (high - low) / 2};
}
std::vector<Vec3> MeshShape::Hull() const {
  std::vector<Vec3> hull;
  for (int i = 0; i < 27 && !corners.empty(); ++i) {
    if (i == 13) continue;  // the middle
    Vec3 direction{float(i % 3 - 1), float(i / 3 % 3 - 1), float(i / 9 - 1)};
    auto furthest = std::max_element(corners.begin(), corners.end(),
                                     [&](auto& a, auto& b) { return Dot(a.at, direction) < Dot(b.at, direction); });
    if (std::find(hull.begin(), hull.end(), furthest->at) == hull.end()) hull.push_back(furthest->at);
  }
  return hull;
}

}  // namespace engine
