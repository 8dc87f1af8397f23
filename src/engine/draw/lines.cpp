#include "engine/draw/lines.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/painter.h"
#include "engine/draw/quads.h"
#include "engine/object/loop.h"

namespace engine {

GAME_COMPONENT(LineRenderer);
GAME_COMPONENT(Trail);

namespace {

constexpr float kArc = 0.2f;  // how much one piece of a round end or bend turns, in radians
constexpr float kQuarter = 1.5707963f;

// Builds a band from pairs of corners, one on each edge. Each pair is joined with the one before.
class Band {
 public:
  explicit Band(Painter& painter) : painter_(painter), forward_(painter.Forward()) {
    corners_.clear();
    indices_.clear();
  }
  ~Band() { painter_.Triangles({}, corners_, indices_); }

  // Adds a half circle: at the start from its tip to the full width, at the end the other way round.
  void End(Vec3 at, Vec3 along, float half, uint32_t color, bool start) {
    Vec3 side = Side(along), tip = start ? -along : along;
    constexpr int kSteps = int(kQuarter / kArc) + 1;
    for (int i = 0; i <= kSteps; ++i) {
      float angle = kQuarter * float(start ? i : kSteps - i) / kSteps;
      Vec3 middle = at + tip * (std::cos(angle) * half), across = side * (std::sin(angle) * half);
      Cross(middle - across, middle + across, color);
    }
  }
  // Adds a bend from one direction to the next. The outer edge is round; the inner one stays at the point where both
  // pieces meet.
  void Bend(Vec3 at, Vec3 in, Vec3 out, float half, uint32_t color) {
    float turn = std::acos(std::clamp(Dot(in, out), -1.f, 1.f));
    Vec3 before = Side(in), middle = Normalized(before + Side(out));
    bool toSide = Dot(before, out) > 0;
    float reach = half / std::max(Dot(middle, before), 0.5f);
    if (turn < kArc) return Cross(at - middle * reach, at + middle * reach, color);
    Vec3 inner = at + middle * (toSide ? reach : -reach), outer = toSide ? -before : before;
    int steps = int(turn / kArc) + 1;
    for (int i = 0; i <= steps; ++i) {
      float angle = turn * float(i) / float(steps);
      Vec3 edge = at + (outer * std::cos(angle) + in * std::sin(angle)) * half;
      Cross(toSide ? edge : inner, toSide ? inner : edge, color);
    }
  }

 private:
  Vec3 Side(Vec3 along) const { return Normalized(engine::Cross(along, forward_)); }
  void Cross(Vec3 left, Vec3 right, uint32_t color) {
    if (corners_.size() > 60000) {  // nearly as many as 16-bit indices can address; continue from the last pair
      painter_.Triangles({}, corners_, indices_);
      corners_.erase(corners_.begin(), corners_.end() - 2);
      indices_.clear();
    }
    corners_.push_back({left, {}, color, {}});
    corners_.push_back({right, {}, color, {}});
    size_t end = corners_.size();
    if (end < 4) return;
    for (size_t i : {end - 4, end - 3, end - 1, end - 1, end - 2, end - 4}) indices_.push_back(uint16_t(i));
  }
  Painter& painter_;
  const Vec3 forward_;
  static std::vector<Vertex> corners_;
  static std::vector<uint16_t> indices_;
};
std::vector<Vertex> Band::corners_;
std::vector<uint16_t> Band::indices_;

}  // namespace

void LineRenderer::Paint(Painter& painter) {
  size_t count = points.size();
  if (count < 2 || *width <= 0) return;
  if (*link) return PaintLinks(painter);
  Band band(painter);
  float lastWidth = *end_width < 0 ? *width : *end_width;
  size_t pieces = closed ? count : count - 1;
  for (size_t i = 0; i <= pieces; ++i) {
    Vec3 at = points[i % count];
    bool first = !closed && i == 0, last = !closed && i == pieces;
    Vec3 in = Normalized(at - points[(i + count - 1) % count]), out = Normalized(points[(i + 1) % count] - at);
    if (first || in == Vec3()) in = out;
    if (last || out == Vec3()) out = in;
    float part = float(i) / float(pieces), half = Lerp(*width, lastWidth, part) / 2;
    uint32_t packed = PackColor(fades ? Lerp(*color, *end_color, part) : *color);
    if (first || last)
      band.End(at, in, half, packed, first);
    else
      band.Bend(at, in, out, half, packed);
  }
}

void LineRenderer::PaintLinks(Painter& painter) const {
  const Sprite& sprite = **link;
  DrawState state;
  state.texture = sprite.texture.get();
  float scale = *width / std::max(sprite.size.y, 0.001f), distance = std::max(*link_distance, 0.01f), due = 0;
  Rect area{(sprite.drawn.x - sprite.size.x / 2) * scale, (sprite.drawn.y - sprite.size.y / 2) * scale,
            sprite.drawn.width * scale, sprite.drawn.height * scale};
  uint32_t packed = PackColor(color);
  Quads quads(painter, state, Mat4::Placement({0, 0, points[0].z}, {}, {1, 1, 1}));
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    Vec2 from = points[i].xy(), way = points[i + 1].xy() - from;
    float length = way.Length();
    for (; due <= length && length > 0; due += distance)
      quads.Add(from + way * (due / length), way / length, area, {sprite.uv, packed, packed, {}});
    due -= length;
  }
}

Bounds LineRenderer::WorldBounds() const {
  if (points.empty()) return Drawable::WorldBounds();
  Vec3 low = points[0], high = low;
  for (Vec3 p : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
  }
  Vec3 half{*width / 2, *width / 2, 0};
  return {(low + high) / 2, (high - low) / 2 + half};
}

void Trail::Clear() {
  points.clear();
  times_.clear();
}
void Trail::OnEnabled() {
  LineRenderer::OnEnabled();
  Clear();
}
// The first point is the oldest, so `width` and `color` belong to the tail, end_width and end_color to the node.
void Trail::OnAfterFrame(float delta) {
  now_ += unscaled ? Time().realDelta : delta;
  size_t gone = 0;
  while (gone < times_.size() && times_[gone] < now_ - *life) ++gone;
  points.erase(points.begin(), points.begin() + ptrdiff_t(gone));
  times_.erase(times_.begin(), times_.begin() + ptrdiff_t(gone));
  Vec3 at = node()->WorldPosition();
  if (!points.empty() && (at - points.back()).Length() < *step) return;
  points.push_back(at);
  times_.push_back(now_);
}

}  // namespace engine
