#include "ui/reserved/paged_scroll.h"

#include <algorithm>
#include <cmath>

#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"

using namespace engine;

GAME_COMPONENT(ScrollViewExtension);

namespace {

constexpr int32_t kOnAPage = 2;
constexpr float kTurning = 0.1f, kSnapping = 0.05f;  // seconds
constexpr float kAtRest = 1;                         // units a second

float& Part(Vec2& v, int axis) { return axis == 0 ? v.x : v.y; }

}  // namespace

void ScrollViewExtension::OnCreated() {
  view_ = node()->Get<ScrollView>();
  if (!view_) return;
  axis_ = view_->horizontal ? 0 : 1;
  view_->DragEnded.Add({this, &ScrollViewExtension::OnDragEnded});
  if (*previous) (*previous)->Clicked.Add({this, &ScrollViewExtension::OnPrevious});
  if (*next) (*next)->Clicked.Add({this, &ScrollViewExtension::OnNext});
}

int32_t ScrollViewExtension::TotalPage() const {
  auto* content = Content();
  return content ? (int32_t(content->ChildCount()) + kOnAPage - 1) / kOnAPage : 0;
}
void ScrollViewExtension::TurnPage(int32_t by) {
  page_ = std::clamp(page_ + by, 0, TotalPage());
  const int32_t last = Content() ? int32_t(Content()->ChildCount()) - 1 : -1;
  ScrollTo(std::min(page_ * kOnAPage, last), kTurning);
}

ScrollViewExtension::Span ScrollViewExtension::Of(Node& of) const {
  Vec3 corners[4];
  RectOf(&of).WorldCorners(corners);
  Vec2 low = node()->ToLocal(corners[0]).xy(), high = node()->ToLocal(corners[2]).xy();
  return {Part(low, axis_), Part(high, axis_)};
}
// Lists begin at the left or at the top.
float ScrollViewExtension::Missing(Node& child) const {
  const Span view = Of(*node()), at = Of(child);
  return axis_ == 0 ? view.low + float(offset) - at.low : view.high - float(offset) - at.high;
}
void ScrollViewExtension::ScrollTo(int32_t index, float seconds, int32_t room) {
  auto* content = Content();
  auto* child = content && index >= 0 ? content->Child(size_t(index)) : nullptr;
  if (!child) return;
  offset = room;
  view_->Stop();
  snaps_ = false;
  auto* rect = &RectOf(content);
  const Vec2 from = rect->AnchoredPosition();
  Vec2 to = from;
  Part(to, axis_) += Missing(*child);
  // Limits the movement to the range of the content.
  view_->ScrollTo(to);
  to = rect->AnchoredPosition();
  rect->SetAnchoredPosition(from);
  KillTweens(rect);
  Change(rect, &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, to, std::max(seconds, 0.01f));
}
void ScrollViewExtension::Snap() {
  auto& children = Content()->Children();
  auto nearest = std::ranges::min_element(children, {}, [&](auto& child) { return std::abs(Missing(*child)); });
  if (nearest != children.end()) ScrollTo(int32_t(nearest - children.begin()), kSnapping);
}

void ScrollViewExtension::FadeEdges() const {
  const Span view = Of(*node());
  for (auto& child : Content()->Children()) {
    const Span at = Of(*child);
    const float size = std::max(at.high - at.low, 1.f);
    float alpha = 1;
    if (at.low < view.low && at.high > view.low) alpha = (at.high - view.low) / size;
    if (at.high > view.high && at.low < view.high) alpha = (view.high - at.low) / size;
    std::vector<Ref<Label>> texts;
    child->CollectBelow(texts, false);
    for (auto& text : texts) text->SetAlpha(alpha);
  }
}
void ScrollViewExtension::OnFrame(float) {
  if (!view_ || !Content()) return;
  auto& children = Content()->Children();
  const Span view = Of(*node());
  auto beyond = [&](const Own<Node>& child) {
    const Span at = Of(*child);
    return at.low < view.low - 1 || at.high > view.high + 1;
  };
  if (*previous) (*previous)->node()->SetActive(!children.empty() && beyond(children.front()));
  if (*next) (*next)->node()->SetActive(!children.empty() && beyond(children.back()));
  if (children.empty()) return;
  const Span content = Of(*Content());
  view_->kind = content.high - content.low < view.high - view.low ? ScrollKind::Clamped : ScrollKind::Elastic;
  FadeEdges();
  const Vec2 speed = view_->Speed();
  if (snaps_ && !view_->Dragging() && std::abs(speed.x) < kAtRest && std::abs(speed.y) < kAtRest) Snap();
}
