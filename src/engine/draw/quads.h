#pragma once
#include "engine/draw/painter.h"

namespace engine {

// Collects rectangles on a plane that are drawn alike, so that they reach the painter in one piece. One at a time.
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
  // The area lies around the pen, turned and scaled by a cosine and a sine.
  void Add(Vec2 pen, Vec2 turn, Rect area, const Look& look);
  void Flush();

 private:
  Painter& painter_;
  const DrawState state_;
  const Vec3 origin_, right_, up_;
  size_t count_ = 0;
};

}  // namespace engine
