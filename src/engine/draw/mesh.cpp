/*
 * Builds meshes from XML and collects what one camera sees for drawing. A MeshRenderer loads its
 * mesh on creation and later hands it to a MeshPass with its place and look; the pass stores a
 * sortable key and the data for the graphics processor. The pass keeps plain pointers, so a mesh
 * must live until the pass is cleared.
 */
#include "engine/draw/mesh.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/digest.h"
#include "engine/draw/flat_mesh.h"
#include "engine/draw/mesh_backing.h"
#include "engine/draw/renderer.h"
#include "engine/draw/solid.h"

namespace engine {

GAME_COMPONENT(MeshRenderer);

std::shared_ptr<Asset> Mesh::Decode(std::string xml, std::string_view) {
  auto mesh = std::make_shared<Mesh>();
  // Unknown parts are left out, because downloaded content may be newer than the game.
  BuildSolid(xml, *mesh);
  for (size_t i = 0; i < mesh->rougher.size(); ++i) BuildSolid(xml, mesh->rougher[i], kRougher[i]);
  return mesh->triangles.empty() ? nullptr : mesh;
}
Mesh::Mesh() = default;
Mesh::~Mesh() = default;
// All levels take on the full moved shape, because the rougher ones no longer match it. Dropping
// the backings makes the drawer upload each level again when it next needs it.
void Mesh::MoveCorners(const std::vector<Vec3>& to) {
  for (size_t i = 0; i < std::min(to.size(), corners.size()); ++i) corners[i].at = to[i];
  Measure();
  rougher.fill(*this);
  for (auto& drawn : backing) drawn = nullptr;
}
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
  keys_.push_back({&mesh, uint32_t(instances_.size()), look.marked, casts_shadow});
  Instance& to = instances_.emplace_back();
  // Turns columns into rows and leaves out the fourth row. The position, m[12] to m[14], thus ends
  // up in rows[3], rows[7] and rows[11], where MeshDrawer reads it.
  for (size_t row = 0; row < 3; ++row)
    for (size_t column = 0; column < 4; ++column) to.rows[row * 4 + column] = place.m[column * 4 + row];
  to.outline = look.outline;
  to.saturation = look.saturation;
  to.contrast = look.contrast;
  to.flash = look.flash;
  to.mark = look.outlineColor;
  to.tint = look.tint;
}
void MeshPass::Clear() {
  grounds_.clear();
  keys_.clear();
  instances_.clear();
}

uint64_t MeshPass::Digest(uint64_t digest) const {
  auto add = [&](auto value) { digest = engine::Digest(digest, &value, sizeof value); };
  for (auto* ground : grounds_) add(ground->Version());
  for (auto& key : keys_) {
    add(key.mesh);
    const bool drawn = std::ranges::any_of(key.mesh->backing, [](auto& level) { return bool(level); });
    // Bit 0 is the mark, bit 1 the shadow and bit 2 whether some level has been uploaded, so 5
    // means marked and drawn before, without a shadow.
    add(key.marked | key.casts_shadow << 1 | drawn << 2);  // a new mesh may have the address of a deleted one
  }
  return engine::Digest(digest, instances_.data(), instances_.size() * sizeof(Instance));
}

const std::shared_ptr<Mesh>& MeshRenderer::GetMesh() {
  if (!mesh_ && !(*mesh).empty()) mesh_ = LoadAsset<Mesh>(*mesh);
  return mesh_;
}
void MeshRenderer::OnCreated() { GetMesh(); }
Bounds MeshRenderer::WorldBounds() const {
  if (!mesh_) return Drawable::WorldBounds();
  const Mat4& world = node()->World();
  Vec3 half = mesh_->bounds.extents;
  // Along each axis, a turned box reaches as far as its edges do together.
  auto reach = [&](size_t row) {
    return std::abs(world.m[row]) * half.x + std::abs(world.m[4 + row]) * half.y + std::abs(world.m[8 + row]) * half.z;
  };
  return {world.Point(mesh_->bounds.center), {reach(0), reach(1), reach(2)}};
}
void MeshRenderer::AddMeshes(MeshPass& pass) {
  if (mesh_) pass.Add(*mesh_, node()->World(), look, casts_shadow);
}

}  // namespace engine
