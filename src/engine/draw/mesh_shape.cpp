#include "engine/draw/mesh_shape.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace engine {

void MeshShape::Measure() {
  if (corners.empty()) return;
  auto is_detail = [this](uint16_t corner) { return corners[corner].hue != std::floor(corners[corner].hue); };
  std::vector<uint16_t> details;
  size_t kept = 0;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    auto at = triangles.begin() + std::ptrdiff_t(i);
    if (is_detail(*at))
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
