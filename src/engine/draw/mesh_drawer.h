#pragma once
#include <memory>

#include "engine/draw/mesh.h"
#include "engine/draw/shader.h"
#include "engine/draw/texture.h"

namespace engine {

// Draws the meshes of a camera: their shadow, then themselves with their outlines, each kind in one call.
class MeshDrawer {
 public:
  MeshDrawer();
  ~MeshDrawer();
  struct View {
    Mat4 projection;  // of the world
    Vec3 eye;
    Rect part;   // of what it is drawn into, in pixels
    float unit;  // pixels that an outline of one has
  };
  void Prepare(MeshPass& pass, const View& view);  // draws their shadows, elsewhere; once for each picture
  void Draw();                                     // what was prepared last, where the renderer draws now
  int calls = 0, meshes = 0, triangles = 0;        // since somebody set them to 0

 private:
  struct Group {
    const Mesh* mesh;
    size_t first, count, casting;  // those that cast shadows stand first
    bool marked;
    MeshPass::Seen seen;
    float width;  // of the largest, in pixels
  };
  void DropUnseen(MeshPass& pass, const View& view);
  void FindHidden(MeshPass& pass, const View& view);
  void Gather(MeshPass& pass, const View& view);
  void DrawGroups(bool marked);  // those alone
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
  GLuint shadow_picture_ = 0, shadow_target_ = 0, buffer_ = 0, floor_array_ = 0, floor_corners_ = 0;
  GLuint casting_array_ = 0, casting_buffers_[2] = {};
  std::vector<Vec3> casting_;
  std::vector<uint32_t> casting_triangles_;
  std::vector<MeshPass::Instance> instances_;
  std::vector<std::pair<float, size_t>> order_;  // of the keys, the nearest first
  struct Shadow {
    const Mesh* mesh;
    std::array<float, 12> place;
    bool operator==(const Shadow&) const = default;
  };
  std::vector<Shadow> shadows_, shadows_before_;  // those of the picture, and room for the next ones
  Mat4 sun_;                                      // of the picture
  std::vector<Group> groups_;
  bool crowded_ = false;  // more is in view than finest forms can show
  bool full_ = false;     // more than phones draw well
  bool roomy_ = false;    // so little that all have their finest
};

}  // namespace engine
