#pragma once
#include <span>
#include "engine/scene/math.h"

namespace engine {

class Texture;
class Material;

struct Vertex {
  Vec3 at;  // in the world
  Vec2 uv;
  uint32_t color = 0xFFFFFFFF;  // RGBA from the lowest byte, straight
  Vec2 extra;  // pictures: how grey and how much whiter, 0 to 1; text: its sharpness and growth; materials: their own
};

enum class Ink : uint8_t {
  Picture,
  Glow,  // adds light to what is below
  Text,  // the texture holds distances to the letters' edges
};

// What triangles need besides their vertices. Neighbours that differ little become one draw call.
struct DrawState {
  const Texture* texture = nullptr;    // none: plain white
  const Material* material = nullptr;  // none: drawn plainly
  Ink ink = Ink::Picture;
  uint8_t mask = 0;      // 0: drawn everywhere; else where that many masks overlap, or where a scene's mask shows
  bool outside = false;  // everywhere but there
  float grey = 0;        // of the pictures in it, at least
  Rect clip;             // in pixels of the target; empty: no clipping
  bool operator==(const DrawState& o) const {  // grey travels with the corners and parts no batch
    return texture == o.texture && material == o.material && ink == o.ink && mask == o.mask && outside == o.outside &&
           clip == o.clip;
  }
};

// Takes flat things of screens and scenes in the order in which they lie over each other.
class Painter {
 public:
  virtual ~Painter() = default;
  virtual void Triangles(const DrawState& state, std::span<const Vertex> vertices,
                         std::span<const uint16_t> indices) = 0;
  // Raises or lowers the mask by one where the picture is not clear. The state's mask is the level before a raise.
  virtual void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                    bool raise) = 0;
  // The number of the mask that a scene's SpriteMasks make for things of that order.
  virtual uint8_t SceneMask(int32_t) { return 0; }
  virtual Vec2 ToPixels(Vec3 world) const = 0;
  virtual Vec3 Forward() const { return {0, 0, 1}; }  // where the camera looks

  // Four corners from the lower left, clockwise.
  void Quad(const DrawState& state, const Vertex (&corners)[4]);
};

}  // namespace engine
