#include "engine/draw/batch.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/draw/nine_slice.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/texture.h"

namespace engine {
namespace {

constexpr size_t kMostCorners = 65000;  // nearly as many as 16-bit indices can address

template <class T>
bool SameBytes(const std::vector<T>& a, const std::vector<T>& b, size_t fromA = 0, size_t fromB = 0) {
  const size_t left = a.size() - fromA;
  return left == b.size() - fromB && (left == 0 || std::memcmp(&a[fromA], &b[fromB], left * sizeof(T)) == 0);
}
}  // namespace

void Painter::Quad(const DrawState& state, const Vertex (&corners)[4]) {
  constexpr uint16_t kIndices[] = {0, 1, 2, 2, 3, 0};
  Triangles(state, corners, kIndices);
}

Batch::Batch() {
  glGenVertexArrays(1, &array_);
  glGenBuffers(2, buffers_);
}
Batch::~Batch() {
  glDeleteVertexArrays(1, &array_);
  glDeleteBuffers(2, buffers_);
}

void Batch::Clear() {
  std::swap(now_, before_);
  now_.corners.clear();
  now_.indices.clear();
  now_.calls.clear();
  now_.views.clear();
  now_.values.clear();
}
bool Batch::Changed() const {
  return now_.calls != before_.calls || now_.values != before_.values || !SameBytes(now_.views, before_.views) ||
         !SameBytes(now_.indices, before_.indices) || !SameBytes(now_.corners, before_.corners);
}

bool Batch::ChangedFrom(size_t view) const {
  if (view >= now_.views.size() || view >= before_.views.size()) return true;
  const View &a = now_.views[view], &b = before_.views[view];
  auto alike = [&](Call now, Call before) {
    now.base -= a.corner, now.first -= a.index, now.end -= a.index;
    before.base -= b.corner, before.first -= b.index, before.end -= b.index;
    return now == before;
  };
  auto samePlace = [](const View& v, const View& w) {
    return std::memcmp(&v.projection, &w.projection, sizeof v.projection) == 0 && v.at == w.at && v.size == w.size;
  };
  const auto from = ptrdiff_t(view);
  return !SameBytes(now_.corners, before_.corners, a.corner, b.corner) ||
         !SameBytes(now_.indices, before_.indices, a.index, b.index) ||
         !SameBytes(now_.values, before_.values, a.value, b.value) ||
         !std::equal(now_.calls.begin() + ptrdiff_t(a.first), now_.calls.end(),
                     before_.calls.begin() + ptrdiff_t(b.first), before_.calls.end(), alike) ||
         !std::equal(now_.views.begin() + from, now_.views.end(), before_.views.begin() + from, before_.views.end(),
                     samePlace);
}

void Batch::Begin(const Mat4& viewProjection, Vec3 forward, Vec2 at, Vec2 size) {
  now_.views.push_back(
      {viewProjection, at, size, now_.calls.size(), now_.corners.size(), now_.indices.size(), now_.values.size()});
  forward_ = forward;
  mark_ = 0;
  marked_.clear();
}
Vec2 Batch::ToPixels(Vec3 world) const {
  const View& view = now_.views.back();
  Vec3 p = view.projection.Point(world);
  return view.at + (p.xy() + Vec2{1, 1}) * 0.5f * view.size;
}

void Batch::Triangles(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i) {
  Put(state, v, i, Plain);
}
void Batch::Mask(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i, bool raise) {
  ClearMarks();
  Put(state, v, i, raise ? Raise : Lower);
}

bool Batch::FindSlot(Call& call, const DrawState& state, uint8_t& slot) {
  if (!state.texture) {
    slot = kNoPicture;
    return true;
  }
  uint8_t end = kPictures;
  slot = 0;
  if (state.ink == Ink::Text) slot = end++;
  while (slot < end && call.slots[slot] && call.slots[slot] != state.texture) ++slot;
  if (slot == end) return false;
  call.slots[slot] = state.texture;
  return true;
}

void Batch::Put(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> indices, Step step) {
  if (v.empty() || v.size() > kMostCorners) return;
  uint8_t slot = 0;
  auto joins = [&] {
    if (now_.calls.size() == now_.views.back().first) return false;
    Call& last = now_.calls.back();
    return state.clip == last.state.clip && state.mask == last.state.mask && state.outside == last.state.outside &&
           state.material == last.state.material && step == last.step &&
           now_.corners.size() - last.base + v.size() <= kMostCorners && FindSlot(last, state, slot);
  };
  if (!joins()) {
    // The first call of a view starts a new base. Otherwise the view would look changed whenever an earlier one has
    // changed.
    size_t base = now_.calls.size() == now_.views.back().first ? now_.corners.size() : now_.calls.back().base;
    if (now_.corners.size() - base + v.size() > kMostCorners) base = now_.corners.size();
    now_.calls.push_back({.state = state, .step = step, .base = base, .first = now_.indices.size()});
    FindSlot(now_.calls.back(), state, slot);
    if (state.material) shaders_.Read(*state.material, now_.values);
  }
  Call& call = now_.calls.back();
  size_t at = now_.corners.size();
  const auto first = uint16_t(at - call.base);
  now_.corners.resize(at + v.size());
  for (auto& vertex : v) now_.corners[at++] = {vertex, slot, uint8_t(state.ink), {}};
  if (step != Plain)  // a mask has the shape of the picture, however faintly that is drawn
    for (size_t i = at - v.size(); i < at; ++i) now_.corners[i].vertex.color = 0xFFFFFFFF;
  at = now_.indices.size();
  now_.indices.resize(at + indices.size());
  for (uint16_t i : indices) now_.indices[at++] = uint16_t(first + i);
  call.end = at;
}

void Batch::SetStencil(const Call& call) {
  const DrawState& state = call.state;
  if (call.step == Plain && !state.mask && !state.outside) return glDisable(GL_STENCIL_TEST);
  glEnable(GL_STENCIL_TEST);
  if (call.step == Mark) {
    glStencilFunc(GL_ALWAYS, state.mask, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  } else {
    glStencilFunc(state.outside ? GL_NOTEQUAL : GL_EQUAL, state.mask + (call.step == Lower), 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, call.step == Raise ? GL_INCR : call.step == Lower ? GL_DECR : GL_KEEP);
  }
}
void Batch::SetClip(Rect clip, const View& view) {
  if (clip.width <= 0) clip = {view.at.x, view.at.y, view.size.x, view.size.y};
  int x = int(std::floor(clip.x + 0.5f)), y = int(std::floor(clip.y + 0.5f));
  glScissor(x, y, std::max(int(std::floor(clip.Right() + 0.5f)) - x, 0),
            std::max(int(std::floor(clip.Top() + 0.5f)) - y, 0));
}

void Batch::Send() {
  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[1]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(now_.corners.size() * sizeof(Corner)), now_.corners.data(), GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(now_.indices.size() * 2), now_.indices.data(), GL_STREAM_DRAW);
  glBindVertexArray(0);
}

void Batch::Draw(size_t index) {
  const View& view = now_.views[index];
  const size_t end = index + 1 < now_.views.size() ? now_.views[index + 1].first : now_.calls.size();
  if (view.first == end) return;
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  for (size_t i = view.first; i < end; ++i) Draw(now_.calls[i], view);
  glDisable(GL_STENCIL_TEST);
  glBindVertexArray(0);
}
void Batch::Draw(const Call& call, const View& view) {
  SetClip(call.state.clip, view);
  if (call.step == Clean) return glClear(GL_STENCIL_BUFFER_BIT);
  FlatUse use{.letters = call.slots[kPictures] != nullptr, .masks = call.step != Plain};
  for (int i = 0; i <= kPictures; ++i) {
    if (!call.slots[size_t(i)]) continue;
    glActiveTexture(GLenum(GL_TEXTURE0 + i));
    call.slots[size_t(i)]->Bind();
    if (i < kPictures) use.pictures = i + 1;
  }
  const ShaderProgram& program = shaders_.Use(call.state.material, use);
  glUniformMatrix4fv(program["view"], 1, false, view.projection.m);
  SetStencil(call);
  if (use.masks) {
    // With several samples per pixel, a half-covered pixel masks half of them.
    GLint samples = 0;
    glGetIntegerv(GL_SAMPLE_BUFFERS, &samples);
    glUniform1f(program["least"], samples ? 0.43f : 0.5f);
    glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    glColorMask(false, false, false, false);
  }
  const size_t from = call.base * sizeof(Corner);
  SetVertexParts(sizeof(Corner), {{3, GL_FLOAT, from + offsetof(Corner, vertex.at)},
                                  {2, GL_FLOAT, from + offsetof(Corner, vertex.uv)},
                                  {4, GL_UNSIGNED_BYTE, from + offsetof(Corner, vertex.color), true},
                                  {2, GL_FLOAT, from + offsetof(Corner, vertex.extra)},
                                  {2, GL_UNSIGNED_BYTE, from + offsetof(Corner, slot)}});
  glDrawElements(GL_TRIANGLES, GLsizei(call.end - call.first), GL_UNSIGNED_SHORT,
                 reinterpret_cast<const void*>(call.first * sizeof(uint16_t)));
  if (!use.masks) return;
  glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
  glColorMask(true, true, true, true);
}

// Clears the stencil, because the masks of screens count upwards from 0.
void Batch::ClearMarks() {
  if (!mark_) return;
  now_.calls.push_back(
      {.step = Clean, .base = now_.calls.back().base, .first = now_.indices.size(), .end = now_.indices.size()});
  mark_ = 0;
  marked_.clear();
}

uint8_t Batch::SceneMask(int32_t order) {
  wanted_.clear();
  for (const SpriteMask* mask : SpriteMask::All())
    if (mask->CountsFor(order)) wanted_.push_back(mask);
  if (mark_ && wanted_ == marked_) return mark_;
  if (mark_ == 255) ClearMarks();
  ++mark_;
  marked_ = wanted_;
  DrawState state;
  state.mask = mark_;
  for (const SpriteMask* mask : marked_) {
    NineSlice shape = mask->Shape();
    state.texture = (*mask->sprite)->texture.get();
    Put(state, shape.Corners(), shape.Indices(), Mark);
  }
  return mark_;
}

}  // namespace engine
