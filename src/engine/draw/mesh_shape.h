#pragma once
#include <cstdint>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// The corners and triangles of a solid thing.
struct MeshShape {
  struct Corner {
    Vec3 at, normal;
    float hue = 0;  // a row of the palette; half a step more: a small detail with a thin outline
  };
  std::vector<Corner> corners;
  std::vector<uint16_t> triangles;
  size_t casting = 0;  // so many of their corners cast shadows; small details, which stand last, don't
  Bounds bounds;
  void Measure();  // once all corners and triangles are there
  // For physics: as few of the corners as span nearly the same hull as all of them. Found out once.
  const std::vector<Vec3>& Hull() const;
  // How far along its way a ray meets the nearest triangle; above 1: it meets none.
  float Meets(Vec3 from, Vec3 way) const;

 private:
  mutable std::vector<Vec3> hull_;
};

}  // namespace engine
