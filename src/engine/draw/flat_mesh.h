#pragma once
#include <GLES3/gl3.h>

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/math.h"

namespace engine {

class ShaderProgram;

// Flat triangles that stay as they are, below all else that a camera sees. The graphics processor keeps them. Layers
// lie over each other in the order in which they came; what a solid one hides is never painted.
class FlatMesh {
 public:
  FlatMesh() = default;
  FlatMesh(const FlatMesh&) = delete;
  ~FlatMesh();

  void Clear();
  uint64_t Version() const { return version_; }  // another one after each Clear, of whichever mesh
  void NextLayer() { ++layers_; }
  uint32_t Corner(Vec2 at, Color color);  // its number
  void Triangle(uint32_t a, uint32_t b, uint32_t c, bool solid);

  // The renderer's own.
  static std::unique_ptr<ShaderProgram> MakeProgram();
  void Draw(const ShaderProgram& program, const Mat4& view) const;

 private:
  struct Place {
    Vec2 at;
    float layer;
    uint32_t color;
  };
  void Send() const;
  void Free() const;
  std::vector<Place> corners_;
  std::vector<uint32_t> solid_, clear_;  // corners of triangles
  int layers_ = 0;
  uint64_t version_ = 0;
  mutable GLuint array_ = 0, buffers_[2] = {};
};

}  // namespace engine
