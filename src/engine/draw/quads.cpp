#include "engine/draw/quads.h"

#include <vector>

namespace engine {
namespace {

constexpr size_t kMost = 4096;

struct Buffer {
  std::vector<Vertex> corners = std::vector<Vertex>(kMost * 4);
  std::vector<uint16_t> indices;
  Buffer() {
    for (size_t quad = 0; quad < kMost; ++quad)
      for (size_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(uint16_t(quad * 4 + corner));
  }
};
Buffer& Shared() {
  static Buffer buffer;
  return buffer;
}

}  // namespace

Quads::Quads(Painter& painter, const DrawState& state, const Mat4& place)
    : painter_(painter),
      state_(state),
      origin_(place.Place()),
      right_(place.m[0], place.m[1], place.m[2]),
      up_(place.m[4], place.m[5], place.m[6]) {}

void Quads::Add(Vec2 pen, Vec2 turn, Rect area, const Look& look) {
  if (count_ == kMost) Flush();
  Vertex* to = &Shared().corners[count_++ * 4];
  Vec3 at = origin_ + right_ * pen.x + up_ * pen.y;
  Vec3 right = right_ * turn.x + up_ * turn.y, up = up_ * turn.x - right_ * turn.y;
  Vec3 corner = at + right * area.x + up * area.y, across = right * area.width, high = up * area.height;
  to[0] = {corner, {look.uv.x, look.uv.y}, look.low, look.extra};
  to[1] = {corner + high, {look.uv.x, look.uv.Top()}, look.high, look.extra};
  to[2] = {corner + high + across, {look.uv.Right(), look.uv.Top()}, look.high, look.extra};
  to[3] = {corner + across, {look.uv.Right(), look.uv.y}, look.low, look.extra};
}

void Quads::Flush() {
  if (!count_) return;
  const Buffer& buffer = Shared();
  painter_.Triangles(state_, {buffer.corners.data(), count_ * 4}, {buffer.indices.data(), count_ * 6});
  count_ = 0;
}

}  // namespace engine
