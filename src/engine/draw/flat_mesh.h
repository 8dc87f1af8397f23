#pragma once
#include <GLES3/gl3.h>

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/math.h"

namespace engine {

class ShaderProgram;

// Flat triangles that rarely change, drawn below everything else that a camera sees. They stay in the memory of the
// graphics processor. Later layers lie over earlier ones. What an opaque triangle hides isn't painted at all.
class FlatMesh {
 public:
  FlatMesh() = default;
  FlatMesh(const FlatMesh&) = delete;
  ~FlatMesh();

  void Clear();
  uint64_t Version() const { return version_; }  // a new number after each Clear(), unique among all meshes
  void NextLayer() { ++layers_; }
  uint32_t Corner(Vec2 at, Color color);  // returns its index
  void Triangle(uint32_t a, uint32_t b, uint32_t c, bool solid);

  // For the renderer only.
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
  std::vector<uint32_t> solid_, clear_;  // the corners of opaque and of translucent triangles
  int layers_ = 0;
  uint64_t version_ = 0;
  mutable GLuint array_ = 0, buffers_[2] = {};
};

}  // namespace engine
