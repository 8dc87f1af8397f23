#pragma once
#include <span>
#include "engine/scene/math.h"

namespace engine {

class Texture;
class Material;

struct Vertex {
  Vec3 at;  // in the world
  Vec2 uv;
  uint32_t color = 0xFFFFFFFF;  // RGBA, red in the lowest byte, not premultiplied
  Vec2 extra;  // pictures: how grey and how much whiter, 0 to 1; text: sharpness and thickness; materials: their own
};

enum class Ink : uint8_t {
  Picture,
  Glow,  // adds light to what is below
  Text,  // the texture holds distances to the letters' edges
};

// What triangles need besides their vertices. Consecutive ones with nearly the same state share a draw call.
struct DrawState {
  const Texture* texture = nullptr;    // null: plain white
  const Material* material = nullptr;  // null: the default shader
  Ink ink = Ink::Picture;
  // 0: drawn everywhere. On a screen: only where this many masks overlap. In a scene: only in the mask with this
  // number, which SceneMask() returns.
  uint8_t mask = 0;
  bool outside = false;                        // drawn everywhere except in the mask
  float grey = 0;                              // the least greyness of its pictures, 0 to 1
  Rect clip;                                   // in pixels of the target; empty: no clipping
  bool operator==(const DrawState& o) const {  // `grey` is part of the vertices, so it needs no separate call
    return texture == o.texture && material == o.material && ink == o.ink && mask == o.mask && outside == o.outside &&
           clip == o.clip;
  }
};

// Receives the flat things of screens and scenes in drawing order: later ones lie over earlier ones.
class Painter {
 public:
  virtual ~Painter() = default;
  virtual void Triangles(const DrawState& state, std::span<const Vertex> vertices,
                         std::span<const uint16_t> indices) = 0;
  // Raises or lowers the mask by one wherever the picture isn't transparent. `state.mask` is the lower level.
  virtual void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                    bool raise) = 0;
  // Returns the value of DrawState::mask for the area that a scene's SpriteMasks define for things of this order.
  virtual uint8_t SceneMask(int32_t) { return 0; }
  virtual Vec2 ToPixels(Vec3 world) const = 0;
  virtual Vec3 Forward() const { return {0, 0, 1}; }  // where the camera looks

  // Four corners from the lower left, clockwise.
  void Quad(const DrawState& state, const Vertex (&corners)[4]);
};

}  // namespace engine
