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
  // The furthest corners in 26 directions: a hull for physics.
  std::vector<Vec3> Hull() const;
};

}  // namespace engine
