#include "engine/draw/mesh.h"

#include "engine/draw/mesh_backing.h"
#include "engine/draw/renderer.h"
#include "engine/draw/solid.h"

namespace engine {

GAME_COMPONENT(MeshRenderer);

std::shared_ptr<Asset> Mesh::Decode(std::string xml, std::string_view) {
  auto mesh = std::make_shared<Mesh>();
  return BuildSolid(xml, *mesh) ? mesh : nullptr;
}
Mesh::~Mesh() = default;
Mesh::Backing::~Backing() {
  if (!Renderer::IsOpen()) return;
  glDeleteVertexArrays(1, &array);
  glDeleteBuffers(2, buffers);
}

MeshLight& SolidLight() {
  static MeshLight light;
  return light;
}

void MeshPass::Add(const Mesh& mesh, const Mat4& place, const MeshLook& look, bool casts_shadow) {
  instances_.push_back({&mesh, place, look, casts_shadow});
}

void MeshRenderer::OnCreated() {
  if (!mesh_ && !(*mesh).empty()) mesh_ = LoadAsset<Mesh>(*mesh);
}
void MeshRenderer::AddMeshes(MeshPass& pass) {
  if (mesh_) pass.Add(*mesh_, node()->World(), look, casts_shadow);
}

}  // namespace engine
