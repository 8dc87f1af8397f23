#pragma once
#include <span>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

class Texture;
class Material;

struct Vertex {
  Vec3 at;  // in the world
  Vec2 uv;
  uint32_t color = 0xFFFFFFFF;  // RGBA from the lowest byte, straight
  Vec2 extra;                   // for materials that want more: text puts its distances here
};

// What triangles need besides their vertices. Neighbours with equal states become one draw call.
struct DrawState {
  const Texture* texture = nullptr;    // none: plain white
  const Material* material = nullptr;  // none: a plain picture
  Rect clip;                           // in pixels of the target; empty: no clipping
  uint8_t mask = 0;                    // 0: drawn everywhere; else only where that many masks overlap
  bool operator==(const DrawState&) const = default;
};

// Takes flat things of screens and scenes in the order in which they lie over each other.
class Painter {
 public:
  virtual ~Painter() = default;
  virtual void Triangles(const DrawState& state, std::span<const Vertex> vertices,
                         std::span<const uint16_t> indices) = 0;
  // Raises or lowers the mask where the triangles' picture is not clear.
  virtual void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                    bool raise) = 0;
  virtual Vec2 TargetSize() const = 0;  // in pixels
  virtual Vec2 ToPixels(Vec3 world) const = 0;
};

}  // namespace engine
