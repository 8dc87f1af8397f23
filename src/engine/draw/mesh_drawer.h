#pragma once
#include <memory>

#include "engine/draw/mesh.h"
#include "engine/draw/shader.h"
#include "engine/draw/texture.h"

namespace engine {

// Draws the meshes of a camera: their shadow, then themselves, then their outlines, each kind in one call.
class MeshDrawer {
 public:
  MeshDrawer();
  ~MeshDrawer();
  // The framebuffer and viewport are those of the camera, and are so again afterwards.
  void Draw(MeshPass& pass, const Mat4& view_projection, Vec3 eye, Vec2 target_size);
  static void Clear(MeshPass& pass) { pass.instances_.clear(); }
  int calls = 0, meshes = 0;

 private:
  struct GpuInstance {
    float rows[12];
    float look[4];  // outline in pixels, marked, grey, flash
    float mark[4];
  };
  struct Group {
    const Mesh* mesh;
    size_t first, count, casting;  // those that cast shadows stand first
  };
  void Gather(MeshPass& pass);
  void DrawAll(bool casting_only);
  void DrawShadows(const Mat4& sun);
  void DrawFloor();

  std::unique_ptr<ShaderProgram> body_, shadow_, floor_;
  std::shared_ptr<Texture> palette_;
  GLuint shadow_picture_ = 0, shadow_target_ = 0, instances_ = 0, floor_array_ = 0, floor_corners_ = 0;
  std::vector<GpuInstance> gpu_;
  std::vector<Group> groups_;
};

}  // namespace engine
