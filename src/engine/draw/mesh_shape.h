#pragma once
#include <cstdint>
#include <utility>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// The corners and triangles of a solid thing.
struct MeshShape {
  struct Corner {
    Vec3 at, normal;
    float hue = 0;  // a row of the palette; plus 0.5 for a small detail with a thin outline
  };
  std::vector<Corner> corners;
  std::vector<uint16_t> triangles;
  // Corners at sharp edges, where each side has a corner with its own normal. Outlines extend in these directions
  // instead, the same for all corners at one place, so that they have no gaps.
  std::vector<std::pair<uint16_t, Vec3>> sharp;
  size_t casting = 0;  // how many entries of `triangles` cast shadows; small details come last and don't
  Bounds bounds;
  void Measure();  // call it when all corners and triangles are there
  // Returns a few corners that span nearly the same hull as all of them, for physics. Computed at the first call.
  const std::vector<Vec3>& Hull() const;
  // Returns where a ray hits the nearest triangle, as a fraction of its way; above 1: it hits none.
  float Meets(Vec3 from, Vec3 way) const;

 private:
  mutable std::vector<Vec3> hull_;
};

}  // namespace engine
