#include "modes/screw/board/rope.h"

#include "engine/motion/tween.h"
#include "engine/scene/layers.h"

using namespace engine;

GAME_COMPONENT(Rope);

namespace {
constexpr float kGravity = 30, kFallSeconds = 1;
constexpr int kPasses = 10;
}  // namespace

Ref<LineRenderer> Rope::AddLine(int32_t order, float width, Color color) {
  auto at = Node::Make("Line", node());
  at->SetLayer(kPanelLayer);
  auto line = at->Add<LineRenderer>();
  line->order = order;
  line->width = width;
  line->color = color;
  lines_.push_back(line);
  return line;
}
void Rope::Tie(Ref<Node> from, Ref<Node> to, bool follows) {
  from_ = from, to_ = to, follows_ = follows, tied_ = true;
  const Vec2 start = from->WorldPosition().xy(), step = (to->WorldPosition().xy() - start) / float(kPoints);
  for (size_t i = 0; i < kPoints; ++i) points_[i].at = points_[i].before = start + step * float(i);
  length_ = step.Length();
  OnFrame(0);
}
void Rope::LetGo() {
  if (!std::exchange(tied_, false)) return;
  CallLater(kFallSeconds, {this, [this] { Destroy(node()); }});
}
void Rope::OnPhysics(float step) {
  if (lines_.empty()) return;
  if (tied_ && follows_ && from_ && to_) {
    points_.front().at = from_->WorldPosition().xy();
    points_.back().at = to_->WorldPosition().xy();
  }
  for (size_t i = 0; i < kPoints; ++i) {
    auto& point = points_[i];
    const Vec2 way = point.at - std::exchange(point.before, point.at);
    if (!Held(i)) point.at += way + Vec2{0, -kGravity * step * step};
  }
  for (int pass = 0; pass < kPasses; ++pass)
    for (size_t i = 0; i + 1 < kPoints; ++i) {
      const Vec2 between = points_[i + 1].at - points_[i].at;
      const float distance = between.Length();
      if (distance < 1e-5f) continue;
      const Vec2 move = between * (0.5f * (distance - length_) / distance);
      if (!Held(i)) points_[i].at += move;
      if (!Held(i + 1)) points_[i + 1].at -= move;
    }
}
void Rope::OnFrame(float) {
  for (auto& line : lines_) {
    line->points.resize(kPoints);
    for (size_t i = 0; i < kPoints; ++i) line->points[i] = Vec3(points_[i].at);
  }
}
