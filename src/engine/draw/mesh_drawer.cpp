/*
 * Draws all meshes of a MeshPass with few calls, together with their shadows on a floor and lines
 * around marked ones. Prepare drops what is out of view, estimates what is covered, sorts the rest
 * into groups of equal meshes, uploads their instances and renews the shadow map if it has
 * changed. Draw then uses these groups and the stored view, so it must follow the Prepare of the
 * same pass. Levels of detail are chosen for each group from its size on the screen and the number
 * of triangles in view.
 */
#include "engine/draw/mesh_drawer.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/draw/mesh_backing.h"
#include "engine/draw/mesh_shaders.h"
#include "engine/draw/solid.h"

namespace engine {
namespace {

constexpr int kShadowSize = 1024;
constexpr float kNoFloor = -1e8f;          // a lower one means that there is no floor
constexpr float kSmall = 110, kTiny = 55;  // pixels: below these widths, rougher forms look the same
constexpr size_t kRoughest = 3;
// Limits for all triangles in view. Above kMostFine, things that others partly cover are drawn more roughly, which
// nobody notices there. kMost is what phones draw well.
constexpr size_t kMostFine = 60000, kMost = 160000;
size_t LevelOf(float width) { return width >= kSmall ? 0 : width >= kTiny ? 1 : 2; }

// Returns the view from the light, for the shadow map.
Mat4 SunView(const MeshLight& light) {
  Vec3 toward = Normalized(light.toward);
  // The light stands 25 from the center and sees depths from 1 to 50, so things cast shadows from
  // 24 before the center to 25 behind it, as seen along the light.
  Mat4 view = Mat4::Placement(light.center + toward * 25, Quat::Look(-toward, light.up), {1, 1, 1}).Inverse();
  return Mat4::Orthographic(-light.reach, light.reach, -light.reach, light.reach, 1, 50) * view;
}

// Estimates the width in pixels from the largest half extent. The screen spans 2 in clip space, so
// half a width there times the pixels of the view gives the whole width: with a half extent of 1,
// a scale of 1, a distance of 4 and 800 pixels, it is 200. The scale comes from the thing's x axis
// alone, so uneven scaling isn't seen. The lower limit for the distance keeps things at or behind
// the eye from dividing by zero or getting a negative width.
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

  glGenTextures(1, &shadowPicture_);
  glBindTexture(GL_TEXTURE_2D, shadowPicture_);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize);
  // Reading this texture returns the result of a depth comparison instead of a depth, and linear
  // filtering blends neighbouring results, which softens the edges of shadows.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  for (GLenum side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_LINEAR);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  glGenFramebuffers(1, &shadowTarget_);
  glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowPicture_, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);

  constexpr float kCorners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
  glGenVertexArrays(1, &floorArray_);
  glGenBuffers(1, &floorCorners_);
  glBindVertexArray(floorArray_);
  glBindBuffer(GL_ARRAY_BUFFER, floorCorners_);
  glBufferData(GL_ARRAY_BUFFER, sizeof kCorners, kCorners, GL_STATIC_DRAW);
  SetVertexParts(8, {{2, GL_FLOAT, 0}});
  glGenVertexArrays(1, &castingArray_);
  glGenBuffers(2, castingBuffers_);
  glBindVertexArray(castingArray_);
  glBindBuffer(GL_ARRAY_BUFFER, castingBuffers_[0]);
  SetVertexParts(sizeof(Vec3), {{3, GL_FLOAT, 0}});
  glBindVertexArray(0);
}
MeshDrawer::~MeshDrawer() {
  glDeleteBuffers(2, castingBuffers_);
  glDeleteVertexArrays(1, &castingArray_);
  glDeleteBuffers(1, &buffer_);
  glDeleteBuffers(1, &floorCorners_);
  glDeleteVertexArrays(1, &floorArray_);
  glDeleteTextures(1, &shadowPicture_);
  glDeleteFramebuffers(1, &shadowTarget_);
}

// Removes the meshes that this camera doesn't see, because there may be other heaps for other cameras. A mesh may
// extend to one side of its origin, so its whole width counts.
void MeshDrawer::DropUnseen(MeshPass& pass, const View& view) {
  // Only keys go; the instances stay where they are, so the indices in the other keys remain
  // right. A thing 200 pixels wide in a view of 800 is kept until its origin is beyond 1 + 400 /
  // 800 = 1.5.
  std::erase_if(pass.keys_, [&](auto& key) {
    auto& rows = pass.instances_[key.index].rows;
    const Vec3 at = view.projection.Point({rows[3], rows[7], rows[11]});
    const float width = 2 * WidthOf(*key.mesh, rows, view);
    return std::abs(at.x) > 1 + width / view.part.width || std::abs(at.y) > 1 + width / view.part.height;
  });
}
// Finds out how much is visible of each thing in a heap. The screen is divided into cells, and each cell belongs to the
// nearest thing. What has hardly any cells of its own is drawn roughly and casts no shadow: nobody would see it.
void MeshDrawer::FindHidden(MeshPass& pass, const View& view) {
  constexpr int kWide = 32, kHigh = 64;
  constexpr float kInner = 0.3f;  // of its width: up to this distance from its middle, it hides others
  constexpr int kHidden = 3;      // hardly visible: less than one in this many of its cells is free
  constexpr float kWhole = 0.8f;  // of its cells: if at least as many are free, it counts as fully visible
  std::array<bool, kWide * kHigh> taken{};
  const float* m = view.projection.m;
  // Gives one clip coordinate of a thing's origin: axes 0 to 2 are x, y and z, and 3 is the
  // divisor for perspective.
  auto onto = [m](const std::array<float, 12>& rows, size_t axis) {
    return m[axis] * rows[3] + m[4 + axis] * rows[7] + m[8 + axis] * rows[11] + m[12 + axis];
  };
  // Returns the first cell and the one after the last.
  auto cells = [](float middle, float aside, int count) {
    // With a middle of 0.5, an aside of 0.075 and 32 columns, this gives 13 and 19, so columns 13
    // to 18. Beyond the edge of the screen, the first may exceed the last, and then the loops over
    // the cells don't run.
    return std::pair(std::max(int(std::floor((middle - aside) * float(count))), 0),
                     std::min(int(std::floor((middle + aside) * float(count))) + 1, count));
  };
  order_.clear();
  for (size_t i = 0; i < pass.keys_.size(); ++i)
    order_.emplace_back(onto(pass.instances_[pass.keys_[i].index].rows, 2), i);
  // The nearest come first, since each thing takes its cells from all that follow. Equal depths
  // keep the order of the keys.
  std::sort(order_.begin(), order_.end());
  size_t fine = 0, finest = 0, below = 0;
  for (auto& [depth, at] : order_) {
    auto& key = pass.keys_[at];
    auto& rows = pass.instances_[key.index].rows;
    const float away = 2 * onto(rows, 3), x = onto(rows, 0) / away + 0.5f, y = onto(rows, 1) / away + 0.5f;
    const float width = WidthOf(*key.mesh, rows, view);
    const float aside = kInner * width / view.part.width, above = kInner * width / view.part.height;
    int spots = 0, free = 0;
    const auto [low, high] = cells(y, above, kHigh);
    const auto [left, right] = cells(x, aside, kWide);
    for (int row = low; row < high; ++row)
      for (int column = left; column < right; ++column, ++spots)
        free += !std::exchange(taken[size_t(row * kWide + column)], true);
    // Of 12 cells, 3 free ones mean Hardly (9 < 12), 4 to 9 mean Partly and 10 or more Whole. A
    // thing without cells on the screen has 0 of 0 and counts as Whole.
    key.seen = free * kHidden < spots                ? MeshPass::Seen::Hardly
               : float(free) < kWhole * float(spots) ? MeshPass::Seen::Partly
                                                     : MeshPass::Seen::Whole;
    if (key.seen == MeshPass::Seen::Hardly) {
      below += key.mesh->Level(kRoughest).triangles.size() / 3;
      continue;
    }
    fine += key.mesh->Level(LevelOf(width)).triangles.size() / 3;
    finest += key.mesh->Level(0).triangles.size() / 3;
  }
  // These choose the levels in DrawGroups. Hardly visible things are counted in their roughest
  // form, and only towards the highest limit. It is roomy if the others would fit below the lower
  // limit even in their finest forms.
  crowded_ = fine > kMostFine;
  full_ = fine + below > kMost;
  roomy_ = finest <= kMostFine;
}
// Sorts equal meshes together, so that one call draws them all.
void MeshDrawer::Gather(MeshPass& pass, const View& view) {
  auto& keys = pass.keys_;
  DropUnseen(pass, view);
  FindHidden(pass, view);
  // Marked things go last, so that Draw finds out from the last group whether there are any.
  // Within a group, those with shadows come first, because ShadowsChanged takes its first
  // `casting` instances.
  std::sort(keys.begin(), keys.end(), [](auto& a, auto& b) {
    return std::tuple(a.marked, a.mesh, a.seen, !a.casts_shadow) <
           std::tuple(b.marked, b.mesh, b.seen, !b.casts_shadow);
  });
  instances_.clear();
  groups_.clear();
  for (auto& key : keys) {
    if (groups_.empty() || groups_.back().mesh != key.mesh || groups_.back().marked != key.marked ||
        groups_.back().seen != key.seen)
      groups_.push_back({key.mesh, instances_.size(), 0, 0, key.marked, key.seen, 0});
    ++groups_.back().count;
    groups_.back().casting += key.casts_shadow && key.seen != MeshPass::Seen::Hardly;
    // Copied in the order of the keys, so that each group is one unbroken range, which a single
    // call can draw.
    instances_.push_back(pass.instances_[key.index]);
    // The widest instance sets the level for the whole group, so none is drawn too roughly for its
    // size.
    groups_.back().width = std::max(groups_.back().width, WidthOf(*key.mesh, instances_.back().rows, view));
  }
  glBindBuffer(GL_ARRAY_BUFFER, buffer_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(instances_.size() * sizeof(MeshPass::Instance)), instances_.data(),
               GL_STREAM_DRAW);
}

Mesh::Backing::Backing(const MeshShape& shape, bool details) {
  // The outline is a second skin, turned inside out, of which only the back is visible around the thing.
  auto corners = shape.corners;
  auto triangles = shape.triangles;
  const size_t skin = corners.size(), outlined = details ? triangles.size() : shape.casting;
  // Indices have 16 bits, so a shape with more than 32767 corners gets no outline: its second skin
  // would need indices beyond that range.
  if (skin * 2 <= UINT16_MAX) {
    corners.insert(corners.end(), shape.corners.begin(), shape.corners.end());
    // A hue of 0 becomes -1 and 5 becomes -6, so the sign tells the skin from the thing itself,
    // and the hue can still be recovered.
    for (size_t i = skin; i < corners.size(); ++i) corners[i].hue = -1 - corners[i].hue;
    for (auto& [corner, way] : shape.sharp) corners[skin + corner].normal = way;
    for (size_t i = 0; i + 2 < outlined; i += 3)
      for (size_t k : {i, i + 2, i + 1}) triangles.push_back(uint16_t(shape.triangles[k] + skin));
  }
  whole = triangles.size();
  glGenVertexArrays(1, &array);
  glGenBuffers(2, buffers);
  glBindVertexArray(array);
  glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners.size() * sizeof(Corner)), corners.data(), GL_STATIC_DRAW);
  // The vertex array remembers this buffer, so it must be bound while the array is. DrawGroups
  // then binds just the array.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * 2), triangles.data(), GL_STATIC_DRAW);
  SetVertexParts(sizeof(Corner), {{3, GL_FLOAT, offsetof(Corner, at)},
                                  {3, GL_FLOAT, offsetof(Corner, normal)},
                                  {1, GL_FLOAT, offsetof(Corner, hue)}});
}

void MeshDrawer::DrawGroups(bool marked) {
  constexpr GLuint kFirst = 3, kParts = sizeof(MeshPass::Instance) / 16;
  for (auto& group : groups_) {
    if (marked && !group.marked) continue;
    // Above the highest limit, all unmarked things get rougher; above the lower one, only the
    // partly covered.
    const bool rough = !group.marked && (full_ || (crowded_ && group.seen == MeshPass::Seen::Partly));
    const size_t fit = LevelOf(group.width);
    // Hardly visible things get level 3, or 2 if it is roomy. Otherwise, when roomy, fits 0 and 1
    // become level 0 and fit 2 becomes level 1. In all other cases a rough group goes down one
    // level, but not below 2: fit 1 becomes 2, and fit 2 stays.
    const size_t level = group.seen == MeshPass::Seen::Hardly ? kRoughest - roomy_
                         : roomy_                             ? fit / 2
                                                              : std::min(fit + rough, kRoughest - 1);
    const MeshShape& shape = group.mesh->Level(level);
    auto& backing = group.mesh->backing[level];
    // Uploaded when a level is first needed, so levels that are never shown cost no graphics
    // memory. Only levels 0 and 1 get outlines for small details.
    if (!backing) backing = std::make_unique<Mesh::Backing>(shape, level < 2);
    if (!backing->whole) continue;
    glBindVertexArray(backing->array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    for (GLuint i = 0; i < kParts; ++i) {
      glEnableVertexAttribArray(kFirst + i);
      glVertexAttribDivisor(kFirst + i, 1);
      // The pointers are set anew for each group, because GLES 3.0 can't start an instanced call
      // at a later instance. The offset to the group's first instance does that instead.
      glVertexAttribPointer(kFirst + i, 4, GL_FLOAT, false, sizeof(MeshPass::Instance),
                            reinterpret_cast<const void*>(group.first * sizeof(MeshPass::Instance) + i * 16));
    }
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(backing->whole), GL_UNSIGNED_SHORT, nullptr, GLsizei(group.count));
    ++calls;
    triangles += int(backing->whole / 3 * group.count);
  }
  glBindVertexArray(0);
}

// Returns false for a heap at rest, which keeps its shadow map.
bool MeshDrawer::ShadowsChanged(const Mat4& sun) {
  const bool changed = !std::equal(sun.m, std::end(sun.m), sun_.m);
  sun_ = sun;
  // The swap keeps the memory of both lists for reuse. The new list is also what DrawCasting
  // draws, so this must run before DrawShadows.
  std::swap(shadows_, shadowsBefore_);
  shadows_.clear();
  for (auto& group : groups_) {
    for (size_t i = 0; i < group.casting; ++i) shadows_.push_back({group.mesh, instances_[group.first + i].rows});
  }
  return changed || shadows_ != shadowsBefore_;
}
// Draws all things that cast shadows in one call. Their roughest forms are moved to their places here, because a
// separate call for each mesh would take longer.
void MeshDrawer::DrawCasting() {
  casting_.clear();
  castingTriangles_.clear();
  for (auto& [mesh, rows] : shadows_) {
    const MeshShape& shape = mesh->Level(kRoughest);
    const auto first = uint32_t(casting_.size());
    for (auto& corner : shape.corners) {
      const Vec3& at = corner.at;
      auto along = [&, rows = &rows](size_t row) {
        const float* r = rows->data() + row;
        return r[0] * at.x + r[1] * at.y + r[2] * at.z + r[3];
      };
      casting_.push_back({along(0), along(4), along(8)});
    }
    // All things share one list of corners, so indices move up by the corners before them: after a
    // thing with 40 corners, index 5 becomes 45. They have 32 bits because the sum may exceed
    // 65535.
    for (size_t i = 0; i < shape.casting; ++i) castingTriangles_.push_back(first + shape.triangles[i]);
  }
  if (castingTriangles_.empty()) return;
  glBindVertexArray(castingArray_);
  glBindBuffer(GL_ARRAY_BUFFER, castingBuffers_[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(casting_.size() * sizeof(Vec3)), casting_.data(), GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, castingBuffers_[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(castingTriangles_.size() * 4), castingTriangles_.data(),
               GL_STREAM_DRAW);
  // The corners are already in the world, so the shader gets the rows of an identity matrix. This
  // array has no instance data at 3 to 5, so these constants apply to all corners.
  for (GLuint row = 0; row < 3; ++row) glVertexAttrib4f(3 + row, row == 0, row == 1, row == 2, 0);
  glDrawElements(GL_TRIANGLES, GLsizei(castingTriangles_.size()), GL_UNSIGNED_INT, nullptr);
  glBindVertexArray(0);
  ++calls;
  triangles += int(castingTriangles_.size() / 3);
}
// Clears the map even if nothing casts a shadow, so old shadows vanish. The framebuffer, viewport
// and scissor stay set to the map, and Draw doesn't change them, so the caller must set its own
// before Draw.
void MeshDrawer::DrawShadows(const Mat4& sun) {
  glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget_);
  glViewport(0, 0, kShadowSize, kShadowSize);
  glScissor(0, 0, kShadowSize, kShadowSize);
  glClear(GL_DEPTH_BUFFER_BIT);
  shadow_->Use();
  glUniformMatrix4fv((*shadow_)["view"], 1, false, sun.m);
  DrawCasting();
}

void MeshDrawer::DrawFloor(const View& view, const Mat4& sun) {
  const MeshLight& light = SolidLight();
  const ShaderProgram& floor = *floor_;
  floor.Use();
  glUniformMatrix4fv(floor["view"], 1, false, view.projection.m);
  glUniformMatrix4fv(floor["sun"], 1, false, sun.m);
  glUniform1i(floor["shade"], 1);
  // Equal edges mean a floor around the light's center, slightly smaller than the shadow map: a
  // reach of 9 gives 8.82 to each side. Otherwise, edges of -4 and 6 give a middle of 1 and a half
  // width of 5.
  const bool whole = light.low == light.high;
  const Vec2 middle = whole ? Vec2{light.center.x, light.center.z} : (light.low + light.high) / 2;
  const Vec2 half = whole ? Vec2{light.reach, light.reach} * 0.98f : (light.high - light.low) / 2;
  glUniform3f(floor["center"], middle.x, light.floor, middle.y);
  glUniform2f(floor["size"], half.x, half.y);
  glEnable(GL_BLEND);
  // Multiplies the picture by the floor's colour: white changes nothing, and darker values shade
  // it. The floor writes no depth, so it can't hide the bodies that are drawn after it.
  glBlendFunc(GL_DST_COLOR, GL_ZERO);
  glDepthMask(false);
  glDisable(GL_CULL_FACE);
  glBindVertexArray(floorArray_);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  ++calls;
  glBindVertexArray(0);
  glEnable(GL_CULL_FACE);
  glDepthMask(true);
  glDisable(GL_BLEND);
}

// A negative determinant of the upper 3x3 part means that the view flips one axis or all three.
// Triangles then appear wound the other way, and DrawBodies must swap the front face, or culling
// would remove the wrong sides.
static bool IsMirrored(const Mat4& view) {
  const auto& m = view.m;
  return m[0] * (m[5] * m[10] - m[6] * m[9]) - m[4] * (m[1] * m[10] - m[2] * m[9]) +
             m[8] * (m[1] * m[6] - m[2] * m[5]) <
         0;
}
void MeshDrawer::DrawBodies(const View& view, const Mat4& sun) {
  glFrontFace(IsMirrored(view.projection) ? GL_CCW : GL_CW);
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
  // One pixel is 2 / width in clip space, so a unit of 2 in a view of 800 pixels gives 0.005. The
  // lower limit of 1 prevents a division by zero.
  glUniform2f(body["pixel"], 2 * view.unit / std::max(view.part.width, 1.f),
              2 * view.unit / std::max(view.part.height, 1.f));
  glUniform1f(body["shadows"], shadows);
  glUniform1f(body["ground"], shadows ? light.floor : -1000.f);
  glUniform1f(body["outlining"], 0);
  DrawGroups(false);
}

// Draws a line around each marked thing, even over things that cover it.
void MeshDrawer::DrawMarks(const View& view) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_STENCIL_TEST);
  glStencilFunc(GL_ALWAYS, 1, 0xFF);
  glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  glColorMask(false, false, false, false);
  shadow_->Use();
  glUniformMatrix4fv((*shadow_)["view"], 1, false, view.projection.m);
  DrawGroups(true);
  glColorMask(true, true, true, true);
  glStencilFunc(GL_NOTEQUAL, 1, 0xFF);
  glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
  body_->Use();
  glUniform1f((*body_)["outlining"], 2);
  DrawGroups(true);
  glDisable(GL_STENCIL_TEST);
  glClear(GL_STENCIL_BUFFER_BIT);
}

void MeshDrawer::SetState() {
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glEnable(GL_CULL_FACE);
  glFrontFace(GL_CW);  // the world is left-handed
  glCullFace(GL_BACK);
}
void MeshDrawer::Prepare(MeshPass& pass, const View& view) {
  // A repeated call for the same pass does nothing until Draw resets this, so the pass isn't
  // gathered or counted twice.
  if (prepared_ == &pass) return;
  prepared_ = &pass;
  view_ = view;
  Gather(pass, view);
  meshes += int(pass.keys_.size());
  const Mat4 sun = SunView(SolidLight());
  // Without a floor, the list of shadows isn't renewed either, so it still describes what the map
  // holds when a floor returns.
  if (SolidLight().floor <= kNoFloor || !ShadowsChanged(sun)) return;
  SetState();
  DrawShadows(sun);
}
void MeshDrawer::Draw() {
  prepared_ = nullptr;
  // Computed again from the shared light, which must not change after Prepare, or the shadows
  // would be looked up in the wrong places.
  const Mat4 sun = SunView(SolidLight());
  SetState();
  glActiveTexture(GL_TEXTURE0);
  palette_->Bind();
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, shadowPicture_);
  // The floor comes first, because its blending would also darken bodies that are already in the
  // picture.
  if (SolidLight().floor > kNoFloor) DrawFloor(view_, sun);
  DrawBodies(view_, sun);
  if (!groups_.empty() && groups_.back().marked) DrawMarks(view_);
}

}  // namespace engine
