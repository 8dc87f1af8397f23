#pragma once
#include "engine/draw/painter.h"

namespace engine {

// Collects rectangles on one plane that are drawn in the same way, and passes them to the painter together. All Quads
// share a buffer, so call Flush() on one before another one collects rectangles.
class Quads {
 public:
  Quads(Painter& painter, const DrawState& state, const Mat4& place);
  ~Quads() { Flush(); }
  Quads(const Quads&) = delete;

  struct Look {
    Rect uv;
    uint32_t low, high;  // colours of the lower and the upper side
    Vec2 extra;
  };
  // `area` is relative to the pen. `turn` is the cosine and sine of its angle, multiplied by its scale.
  void Add(Vec2 pen, Vec2 turn, Rect area, const Look& look);
  void Flush();

 private:
  Painter& painter_;
  const DrawState state_;
  const Vec3 origin_, right_, up_;
  size_t count_ = 0;
};

}  // namespace engine
