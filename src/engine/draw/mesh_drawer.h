#pragma once
#include <memory>

#include "engine/draw/mesh.h"
#include "engine/draw/shader.h"
#include "engine/draw/texture.h"

namespace engine {

// Draws the meshes that a camera sees: first their shadows, then the meshes with their outlines, equal ones together.
class MeshDrawer {
 public:
  MeshDrawer();
  ~MeshDrawer();
  struct View {
    Mat4 projection;  // from the world to the view
    Vec3 eye;
    Rect part;   // the part of the render target to draw into, in pixels
    float unit;  // the width in pixels of an outline of 1
  };
  void Prepare(MeshPass& pass, const View& view);  // also draws the shadow map; once for each Draw()
  void Draw();                                     // draws what was prepared last into the current framebuffer
  int calls = 0, meshes = 0, triangles = 0;        // counted since they were last set to 0

 private:
  struct Group {
    const Mesh* mesh;
    size_t first, count, casting;  // casting: how many cast shadows; these come first
    bool marked;
    MeshPass::Seen seen;
    float width;  // of the largest one, in pixels
  };
  void DropUnseen(MeshPass& pass, const View& view);
  void FindHidden(MeshPass& pass, const View& view);
  void Gather(MeshPass& pass, const View& view);
  void DrawGroups(bool marked);  // marked: only the marked ones
  void DrawCasting();
  bool ShadowsChanged(const Mat4& sun);
  void DrawShadows(const Mat4& sun);
  void SetState();
  void DrawFloor(const View& view, const Mat4& sun);
  void DrawBodies(const View& view, const Mat4& sun);
  void DrawMarks(const View& view);

  const MeshPass* prepared_ = nullptr;
  View view_;
  std::unique_ptr<ShaderProgram> body_, shadow_, floor_;
  std::shared_ptr<Texture> palette_;
  GLuint shadowPicture_ = 0, shadowTarget_ = 0, buffer_ = 0, floorArray_ = 0, floorCorners_ = 0;
  GLuint castingArray_ = 0, castingBuffers_[2] = {};
  std::vector<Vec3> casting_;
  std::vector<uint32_t> castingTriangles_;
  std::vector<MeshPass::Instance> instances_;
  std::vector<std::pair<float, size_t>> order_;  // the depths and indices of the keys, the nearest first
  struct Shadow {
    const Mesh* mesh;
    std::array<float, 12> place;
    bool operator==(const Shadow&) const = default;
  };
  std::vector<Shadow> shadows_, shadowsBefore_;  // in the current shadow map and in the one before
  Mat4 sun_;                                     // the view of the light in the shadow map
  std::vector<Group> groups_;
  bool crowded_ = false;  // many triangles: meshes that others partly cover are drawn more roughly
  bool full_ = false;     // more triangles than phones draw well: all meshes but marked ones are drawn more roughly
  bool roomy_ = false;    // few triangles: all meshes are drawn more finely
};

}  // namespace engine
