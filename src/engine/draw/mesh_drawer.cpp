#include "engine/draw/mesh_drawer.h"

#include <algorithm>

#include "engine/draw/mesh_backing.h"
#include "engine/draw/mesh_shaders.h"
#include "engine/draw/solid.h"

namespace engine {
namespace {

constexpr int kShadowSize = 1024;
constexpr float kScreenWidth = 1080;       // outlines are measured on such a screen
constexpr float kNoFloor = -1e8f;          // what lies deeper is none
constexpr float kSmall = 110, kTiny = 55;  // so many pixels wide nobody sees the corners of rougher forms

// Looks along the light.
Mat4 SunView(const MeshLight& light) {
  Vec3 toward = Normalized(light.toward);
  Mat4 view = Mat4::Placement(light.center + toward * 25, Quat::Look(-toward, light.up), {1, 1, 1}).Inverse();
  return Mat4::Orthographic(-light.reach, light.reach, -light.reach, light.reach, 1, 50) * view;
}

float WidthOf(const Mesh& mesh, const std::array<float, 12>& rows, const MeshDrawer::View& view) {
  const float* m = view.projection.m;
  float away = m[3] * rows[3] + m[7] * rows[7] + m[11] * rows[11] + m[15];
  float scale = Vec3{rows[0], rows[4], rows[8]}.Length() * Vec3{m[0], m[4], m[8]}.Length();
  Vec3 half = mesh.bounds.extents;
  return std::max({half.x, half.y, half.z}) * scale * view.part.width / std::max(away, 0.01f);
}

}  // namespace

MeshDrawer::MeshDrawer()
    : body_(std::make_unique<ShaderProgram>(kBodyVertex, kBodyFragment)),
      shadow_(std::make_unique<ShaderProgram>(kShadowVertex, kShadowFragment)),
      floor_(std::make_unique<ShaderProgram>(kFloorVertex, kFloorFragment)) {
  palette_ = Texture::Make(kHueSteps, kHueRows, PalettePixels());
  palette_->Smooth(false);
  glGenBuffers(1, &buffer_);

  glGenTextures(1, &shadow_picture_);
  glBindTexture(GL_TEXTURE_2D, shadow_picture_);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  for (GLenum side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_LINEAR);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  glGenFramebuffers(1, &shadow_target_);
  glBindFramebuffer(GL_FRAMEBUFFER, shadow_target_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadow_picture_, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);

  constexpr float kCorners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
  glGenVertexArrays(1, &floor_array_);
  glGenBuffers(1, &floor_corners_);
  glBindVertexArray(floor_array_);
  glBindBuffer(GL_ARRAY_BUFFER, floor_corners_);
  glBufferData(GL_ARRAY_BUFFER, sizeof kCorners, kCorners, GL_STATIC_DRAW);
  SetVertexParts(8, {{2, GL_FLOAT, 0}});
  glBindVertexArray(0);
}
MeshDrawer::~MeshDrawer() {
  glDeleteBuffers(1, &buffer_);
  glDeleteBuffers(1, &floor_corners_);
  glDeleteVertexArrays(1, &floor_array_);
  glDeleteTextures(1, &shadow_picture_);
  glDeleteFramebuffers(1, &shadow_target_);
}

// Equal meshes stand together, so that one call draws them all.
void MeshDrawer::Gather(MeshPass& pass, const View& view) {
  auto& keys = pass.keys_;
  std::sort(keys.begin(), keys.end(), [](auto& a, auto& b) {
    return a.marked != b.marked ? b.marked : a.mesh != b.mesh ? a.mesh < b.mesh : a.casts_shadow > b.casts_shadow;
  });
  instances_.clear();
  groups_.clear();
  for (auto& key : keys) {
    if (groups_.empty() || groups_.back().mesh != key.mesh || groups_.back().marked != key.marked)
      groups_.push_back({key.mesh, instances_.size(), 0, 0, key.marked, 0});
    ++groups_.back().count;
    groups_.back().casting += key.casts_shadow;
    instances_.push_back(pass.instances_[key.index]);
    groups_.back().width = std::max(groups_.back().width, WidthOf(*key.mesh, instances_.back().rows, view));
  }
  glBindBuffer(GL_ARRAY_BUFFER, buffer_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(instances_.size() * sizeof(MeshPass::Instance)), instances_.data(),
               GL_STREAM_DRAW);
}

Mesh::Backing::Backing(const MeshShape& shape) {
  glGenVertexArrays(1, &array);
  glGenBuffers(2, buffers);
  glBindVertexArray(array);
  glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(shape.corners.size() * sizeof(Corner)), shape.corners.data(),
               GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(shape.triangles.size() * 2), shape.triangles.data(), GL_STATIC_DRAW);
  SetVertexParts(sizeof(Corner), {{3, GL_FLOAT, offsetof(Corner, at)},
                                  {3, GL_FLOAT, offsetof(Corner, normal)},
                                  {1, GL_FLOAT, offsetof(Corner, hue)}});
}

size_t MeshDrawer::Group::Level() const { return width >= kSmall ? 0 : width >= kTiny ? 1 : 2; }

void MeshDrawer::DrawGroups(Which which) {
  constexpr GLuint kFirst = 3, kParts = sizeof(MeshPass::Instance) / 16;
  for (auto& group : groups_) {
    size_t count = which == Casting ? group.casting : which == Marked && !group.marked ? 0 : group.count;
    const size_t level = which == Casting ? group.mesh->rougher.size() : group.Level();
    const MeshShape& shape = group.mesh->Level(level);
    const bool details = which != Casting && (which != Outlined || level < 2);
    size_t corners = details ? shape.triangles.size() : shape.casting;
    if (!count || !corners) continue;
    auto& backing = group.mesh->backing[level];
    if (!backing) backing = std::make_unique<Mesh::Backing>(shape);
    glBindVertexArray(backing->array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    for (GLuint i = 0; i < kParts; ++i) {
      glEnableVertexAttribArray(kFirst + i);
      glVertexAttribDivisor(kFirst + i, 1);
      glVertexAttribPointer(kFirst + i, 4, GL_FLOAT, false, sizeof(MeshPass::Instance),
                            reinterpret_cast<const void*>(group.first * sizeof(MeshPass::Instance) + i * 16));
    }
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(corners), GL_UNSIGNED_SHORT, nullptr, GLsizei(count));
    ++calls;
    triangles += int(corners / 3 * count);
  }
  glBindVertexArray(0);
}

// A heap at rest keeps the picture of its shadows.
bool MeshDrawer::ShadowsChanged(const Mat4& sun) {
  bool changed = !std::equal(sun.m, std::end(sun.m), sun_.m);
  sun_ = sun;
  std::swap(shadows_, shadows_before_);
  shadows_.clear();
  for (auto& group : groups_) {
    changed |= !group.mesh->backing.back();  // a new one, maybe at the address of one that is gone
    for (size_t i = 0; i < group.casting; ++i) shadows_.push_back({group.mesh, instances_[group.first + i].rows});
  }
  return changed || shadows_ != shadows_before_;
}
void MeshDrawer::DrawShadows(const View& view, const Mat4& sun) {
  glBindFramebuffer(GL_FRAMEBUFFER, shadow_target_);
  glViewport(0, 0, kShadowSize, kShadowSize);
  glScissor(0, 0, kShadowSize, kShadowSize);
  glClear(GL_DEPTH_BUFFER_BIT);
  shadow_->Use();
  glUniformMatrix4fv((*shadow_)["view"], 1, false, sun.m);
  DrawGroups(Casting);
  glBindFramebuffer(GL_FRAMEBUFFER, view.target);
  glViewport(int(view.part.x), int(view.part.y), int(view.part.width), int(view.part.height));
  glScissor(int(view.part.x), int(view.part.y), int(view.part.width), int(view.part.height));
}

void MeshDrawer::DrawFloor(const View& view, const Mat4& sun) {
  const MeshLight& light = SolidLight();
  const ShaderProgram& floor = *floor_;
  floor.Use();
  glUniformMatrix4fv(floor["view"], 1, false, view.projection.m);
  glUniformMatrix4fv(floor["sun"], 1, false, sun.m);
  glUniform1i(floor["shade"], 1);
  const bool whole = light.low == light.high;
  const Vec2 middle = whole ? Vec2{light.center.x, light.center.z} : (light.low + light.high) / 2;
  const Vec2 half = whole ? Vec2{light.reach, light.reach} * 0.98f : (light.high - light.low) / 2;
  glUniform3f(floor["center"], middle.x, light.floor, middle.y);
  glUniform2f(floor["size"], half.x, half.y);
  glEnable(GL_BLEND);
  glBlendFunc(GL_DST_COLOR, GL_ZERO);
  glDepthMask(false);
  glDisable(GL_CULL_FACE);
  glBindVertexArray(floor_array_);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  ++calls;
  glBindVertexArray(0);
  glEnable(GL_CULL_FACE);
  glDepthMask(true);
  glDisable(GL_BLEND);
}

void MeshDrawer::DrawBodies(const View& view, const Mat4& sun) {
  const MeshLight& light = SolidLight();
  bool shadows = light.floor > kNoFloor;
  const ShaderProgram& body = *body_;
  body.Use();
  Vec3 toward = Normalized(light.toward);
  glUniformMatrix4fv(body["view"], 1, false, view.projection.m);
  glUniformMatrix4fv(body["sun"], 1, false, sun.m);
  glUniform1i(body["palette"], 0);
  glUniform1i(body["shade"], 1);
  glUniform3f(body["eye"], view.eye.x, view.eye.y, view.eye.z);
  glUniform3f(body["light"], toward.x, toward.y, toward.z);
  float pixel = 2 / kScreenWidth;
  glUniform2f(body["pixel"], pixel, pixel * view.part.width / std::max(view.part.height, 1.f));
  glUniform1f(body["shadows"], shadows);
  glUniform1f(body["ground"], shadows ? light.floor : -1000.f);
  glUniform1f(body["outlining"], 0);
  DrawGroups(All);
  glUniform1f(body["outlining"], 1);
  glCullFace(GL_FRONT);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(1.5f, 0);
  DrawGroups(Outlined);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glCullFace(GL_BACK);
}

// A line around the whole of a chosen thing, over whatever lies on it.
void MeshDrawer::DrawMarks(const View& view) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_STENCIL_TEST);
  glStencilFunc(GL_ALWAYS, 1, 0xFF);
  glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  glColorMask(false, false, false, false);
  shadow_->Use();
  glUniformMatrix4fv((*shadow_)["view"], 1, false, view.projection.m);
  DrawGroups(Marked);
  glColorMask(true, true, true, true);
  glStencilFunc(GL_NOTEQUAL, 1, 0xFF);
  glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
  body_->Use();
  glUniform1f((*body_)["outlining"], 2);
  DrawGroups(Marked);
  glDisable(GL_STENCIL_TEST);
  glClear(GL_STENCIL_BUFFER_BIT);
}

void MeshDrawer::Draw(MeshPass& pass, const View& view) {
  glBindFramebuffer(GL_FRAMEBUFFER, view.target);
  meshes += int(pass.keys_.size());
  Gather(pass, view);
  bool shadows = SolidLight().floor > kNoFloor;
  Mat4 sun = SunView(SolidLight());
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glEnable(GL_CULL_FACE);
  glFrontFace(GL_CW);  // the world is left-handed
  glCullFace(GL_BACK);
  if (shadows && ShadowsChanged(sun)) DrawShadows(view, sun);
  glActiveTexture(GL_TEXTURE0);
  palette_->Bind();
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, shadow_picture_);
  if (shadows) DrawFloor(view, sun);
  DrawBodies(view, sun);
  if (groups_.back().marked) DrawMarks(view);
}

}  // namespace engine
