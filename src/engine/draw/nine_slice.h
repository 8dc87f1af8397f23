#pragma once
#include <span>
#include "engine/draw/atlas_file.h"
#include "engine/draw/painter.h"

namespace engine {

// The vertices of a sprite that is stretched over a rectangle. A sliced sprite keeps the size of its corners, unless
// the rectangle is too small for them.
class NineSlice {
 public:
  NineSlice(const Sprite& sprite, Rect area, const Mat4& place, uint32_t color, Vec2 extra);
  std::span<const Vertex> Corners() const { return {corners_, cornerCount_}; }
  std::span<const uint16_t> Indices() const { return {indices_, indexCount_}; }

 private:
  Vertex corners_[16];
  uint16_t indices_[54];
  size_t cornerCount_ = 0, indexCount_ = 0;
};

}  // namespace engine
