#include "engine/draw/batch.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/nine_slice.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/texture.h"

namespace engine {
namespace {

constexpr size_t kMostCorners = 65000;
}  // namespace

void Painter::Quad(const DrawState& state, const Vertex (&corners)[4]) {
  constexpr uint16_t kIndices[] = {0, 1, 2, 2, 3, 0};
  Triangles(state, corners, kIndices);
}

Batch::Batch() {
  glGenVertexArrays(1, &array_);
  glGenBuffers(2, buffers_);
  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[1]);
  SetVertexParts(sizeof(Corner), {{3, GL_FLOAT, offsetof(Corner, vertex.at)},
                                  {2, GL_FLOAT, offsetof(Corner, vertex.uv)},
                                  {4, GL_UNSIGNED_BYTE, offsetof(Corner, vertex.color), true},
                                  {2, GL_FLOAT, offsetof(Corner, vertex.extra)},
                                  {2, GL_UNSIGNED_BYTE, offsetof(Corner, slot)}});
  glBindVertexArray(0);
}
Batch::~Batch() {
  glDeleteVertexArrays(1, &array_);
  glDeleteBuffers(2, buffers_);
}

void Batch::Begin(const Mat4& view_projection, Vec3 forward, Vec2 at, Vec2 size) {
  view_projection_ = view_projection;
  forward_ = forward;
  viewport_at_ = at;
  viewport_size_ = size;
  mark_ = 0;
  marked_.clear();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}
Vec2 Batch::ToPixels(Vec3 world) const {
  Vec3 p = view_projection_.Point(world);
  return viewport_at_ + (p.xy() + Vec2{1, 1}) * 0.5f * viewport_size_;
}

void Batch::Triangles(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i) {
  Put(state, v, i, Draw);
}
void Batch::Mask(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i, bool raise) {
  ClearMarks();
  Put(state, v, i, raise ? Raise : Lower);
}

bool Batch::FindSlot(const DrawState& state, uint8_t& slot) {
  if (!state.texture) {
    slot = kNoPicture;
    return true;
  }
  uint8_t end = kPictures;
  slot = 0;
  if (state.ink == Ink::Text) slot = end++;
  while (slot < end && slots_[slot] && slots_[slot] != state.texture) ++slot;
  if (slot == end) return false;
  slots_[slot] = state.texture;
  return true;
}

void Batch::Put(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> indices, Step step) {
  if (v.empty() || v.size() > kMostCorners) return;
  uint8_t slot = 0;
  bool same = state.clip == state_.clip && state.mask == state_.mask && state.outside == state_.outside &&
              state.material == state_.material && step == step_;
  if (!same || corners_.size() + v.size() > kMostCorners || !FindSlot(state, slot)) {
    Flush();
    FindSlot(state, slot);
  }
  state_ = state;
  step_ = step;
  auto first = uint16_t(corners_.size());
  size_t at = corners_.size();
  corners_.resize(at + v.size());
  for (auto& vertex : v) corners_[at++] = {vertex, slot, uint8_t(state.ink), {}};
  if (step != Draw)  // the picture alone masks, however faint it is shown
    for (size_t i = first; i < at; ++i) corners_[i].vertex.color = 0xFFFFFFFF;
  at = indices_.size();
  indices_.resize(at + indices.size());
  for (uint16_t i : indices) indices_[at++] = uint16_t(first + i);
}

void Batch::SetStencil() const {
  if (step_ == Draw && !state_.mask && !state_.outside) return glDisable(GL_STENCIL_TEST);
  glEnable(GL_STENCIL_TEST);
  if (step_ == Mark) {
    glStencilFunc(GL_ALWAYS, state_.mask, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  } else {
    glStencilFunc(state_.outside ? GL_NOTEQUAL : GL_EQUAL, state_.mask + (step_ == Lower), 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, step_ == Raise ? GL_INCR : step_ == Lower ? GL_DECR : GL_KEEP);
  }
}
void Batch::SetClip(Rect clip) const {
  if (clip.width <= 0) clip = {viewport_at_.x, viewport_at_.y, viewport_size_.x, viewport_size_.y};
  int x = int(std::floor(clip.x + 0.5f)), y = int(std::floor(clip.y + 0.5f));
  glScissor(x, y, std::max(int(std::floor(clip.Right() + 0.5f)) - x, 0),
            std::max(int(std::floor(clip.Top() + 0.5f)) - y, 0));
}

void Batch::Flush() {
  if (!corners_.empty()) {
    FlatUse use{.letters = slots_[kPictures] != nullptr, .masks = step_ != Draw};
    for (int i = 0; i <= kPictures; ++i) {
      if (!slots_[i]) continue;
      glActiveTexture(GLenum(GL_TEXTURE0 + i));
      slots_[i]->Bind();
      if (i < kPictures) use.pictures = i + 1;
    }
    const ShaderProgram& program = shaders_.Use(state_.material, use);
    glUniformMatrix4fv(program["view"], 1, false, view_projection_.m);
    SetStencil();
    SetClip(state_.clip);
    if (use.masks) {
      // Where pixels have samples, a half covered one masks half of them.
      GLint samples = 0;
      glGetIntegerv(GL_SAMPLE_BUFFERS, &samples);
      glUniform1f(program["least"], samples ? 0.43f : 0.5f);
      glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
      glColorMask(false, false, false, false);
    }
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners_.size() * sizeof(Corner)), corners_.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices_.size() * 2), indices_.data(), GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, GLsizei(indices_.size()), GL_UNSIGNED_SHORT, nullptr);
    glBindVertexArray(0);
    if (use.masks) {
      glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
      glColorMask(true, true, true, true);
    }
    ++calls;
    vertices += int(corners_.size());
    corners_.clear();
    indices_.clear();
  }
  std::fill(std::begin(slots_), std::end(slots_), nullptr);
}

// The masks of screens count upwards from 0 and need a clean ground.
void Batch::ClearMarks() {
  if (!mark_) return;
  Flush();
  SetClip({});
  glClear(GL_STENCIL_BUFFER_BIT);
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
