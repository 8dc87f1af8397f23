#include "engine/ui/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/object/loop.h"
#include "engine/ui/canvas.h"

namespace engine {

GAME_COMPONENT(ScrollView);
GAME_COMPONENT(Scrollbar);

namespace {
constexpr float kStopped = 12;          // units per second; anything slower stops
constexpr float kFlung = 300;           // units per second; nobody can aim at what passes by faster than this
constexpr float kSpringSeconds = 0.1f;  // the time in which content springs two thirds of the way back to its end

// Returns how far the content moves if it is pulled this far beyond its end. The further, the stiffer it gets.
float Rubber(float beyond, float size) {
  return size <= 0 ? 0 : (1 - 1 / (std::abs(beyond) * 0.55f / size + 1)) * size * (beyond < 0 ? -1.f : 1.f);
}
// The reverse of Rubber: returns how far it was pulled if it has moved this far.
float Pulled(float given, float size) {
  const float part = std::min(std::abs(given) / std::max(size, 1.f), 0.99f);
  return part / (1 - part) * size / 0.55f * (given < 0 ? -1.f : 1.f);
}
float& Part(Vec2& v, int axis) { return axis ? v.y : v.x; }
}  // namespace

bool ParseSetting(std::string_view text, ScrollKind& kind) {
  if (text != "free" && text != "elastic" && text != "clamped") return false;
  kind = text == "free" ? ScrollKind::Free : text == "elastic" ? ScrollKind::Elastic : ScrollKind::Clamped;
  return true;
}

void Scrollbar::SetValue(float v) {
  v = std::clamp(v, 0.f, 1.f);
  if (v == *value) return;
  value = v;
  Show();
  Changed(v);
}
void Scrollbar::SetPart(float p) {
  p = std::clamp(p, 0.f, 1.f);
  if (p == *part) return;
  part = p;
  Show();
}
// The handle is at least as long as the bar is wide, however little of the content is visible.
float Scrollbar::HandleLength() const {
  if (!node()->Rectangle()) return part;
  const Vec2 size = node()->Rectangle()->Size();
  const float length = upright ? size.y : size.x, breadth = upright ? size.x : size.y;
  return std::max(*part, breadth < length ? breadth / length : 0);
}
void Scrollbar::Follow(const Touch& touch) {
  Vec2 local;
  if (*part >= 1 || !node()->Rectangle() || !ScreenToLocal(*node(), touch.at, local)) return;
  Rect area = node()->Rectangle()->Area();
  float at = upright ? (local.y - area.y) / area.height : (local.x - area.x) / area.width;
  const float handle = HandleLength();
  SetValue((at - handle / 2) / (1 - handle));  // centres the handle under the finger
}
void Scrollbar::Show() {
  auto handle = node()->FindDeep("Handle");
  if (!handle || !handle->Rectangle()) return;
  UIRect& rect = *handle->Rectangle();
  const float length = HandleLength(), from = (1 - length) * value, to = from + length;
  if (upright)
    rect.SetAnchors({rect.AnchorMin().x, from}, {rect.AnchorMax().x, to});
  else
    rect.SetAnchors({from, rect.AnchorMin().y}, {to, rect.AnchorMax().y});
}

void ScrollView::OnCreated() {
  content = Ref<Node>(Content());
  if (!parent && node()->Parent()) parent = node()->Parent()->GetAbove<ScrollView>();
  if (auto bar = *across_bar) bar->Changed.Add({this, [this, bar](float) { Follow(*bar, 0); }});
  if (auto bar = *upright_bar) bar->Changed.Add({this, [this, bar](float) { Follow(*bar, 1); }});
}
Node* ScrollView::Content() const {
  if (*content) return (*content).get();
  auto viewport = node()->Find("Viewport");
  return (viewport ? viewport->Find("Content") : node()->Find("Content")).get();
}
UIRect* ScrollView::Rectangle() const { return Content() ? Content()->Rectangle() : nullptr; }

// Positive: there is a gap at the left or the bottom of the view. Negative: there is one at the right or the top.
Vec2 ScrollView::Beyond(Vec2 position) const {
  UIRect* rect = Rectangle();
  Node* view = Content() ? Content()->Parent() : nullptr;
  if (!rect || !view || !view->Rectangle()) return {};
  Vec2 moved = position - rect->AnchoredPosition();
  Vec2 low = Content()->Position().xy() - rect->Pivot() * rect->Size() + moved, high = low + rect->Size();
  Rect area = view->Rectangle()->Area();
  Vec2 out;
  for (int axis = 0; axis < 2; ++axis) {
    float from = axis ? area.y : area.x, to = axis ? area.Top() : area.Right();
    float under = Part(low, axis) - from, over = Part(high, axis) - to;
    bool fits = Part(high, axis) - Part(low, axis) <= to - from + 0.01f;
    if (fits)
      Part(out, axis) = axis ? over : under;  // content that fits stays at the top, or at the left
    else
      Part(out, axis) = under > 0 ? under : over < 0 ? over : 0;
  }
  return out;
}
void ScrollView::Put(Vec2 position) {
  UIRect* rect = Rectangle();
  if (!rect) return;
  Vec2 now = rect->AnchoredPosition();
  if (!horizontal) position.x = now.x;
  if (!vertical) position.y = now.y;
  if (position == now) return;
  rect->SetAnchoredPosition(position);
  reportedAt_ = now;  // so that ReportChange() reports this move, even if it leads back to the position last reported
  ReportChange();
}
void ScrollView::ReportChange() {
  UIRect* rect = Rectangle();
  UIRect* window = Content()->Parent()->Rectangle();
  Vec2 at = rect->AnchoredPosition(), size = rect->Size(), view = window ? window->Size() : Vec2();
  if (at == reportedAt_ && size == reportedSize_ && view == reportedView_) return;
  reportedAt_ = at;
  reportedSize_ = size;
  reportedView_ = view;
  Vec2 now = Normalized();
  for (int axis = 0; axis < 2; ++axis)
    if (auto bar = axis ? *upright_bar : *across_bar) {
      bar->SetPart(Part(size, axis) > 0 ? Part(view, axis) / Part(size, axis) : 1);
      bar->SetValue(Part(now, axis));
    }
  Moved(now);
}
void ScrollView::Follow(Scrollbar& bar, int axis) {
  Vec2 now = Normalized();
  // Ignores the value that this view itself has just given to the bar.
  if (std::abs(std::clamp(Part(now, axis), 0.f, 1.f) - bar.Value()) < 0.0001f) return;
  Part(now, axis) = bar.Value();
  SetNormalized(now);
}
// Other code moves the content as well: layout, tweens, endless lists that bring it back to their middle.
void ScrollView::OnAfterFrame(float) {
  if (Rectangle() && Content()->Parent()) ReportChange();
}
void ScrollView::ScrollTo(Vec2 position) { Put(*kind == ScrollKind::Free ? position : position - Beyond(position)); }
Vec2 ScrollView::Normalized() const {
  UIRect* rect = Rectangle();
  Node* view = Content() ? Content()->Parent() : nullptr;
  if (!rect || !view || !view->Rectangle()) return {0, 1};
  Vec2 low = Content()->Position().xy() - rect->Pivot() * rect->Size();
  Rect area = view->Rectangle()->Area();
  Vec2 room = rect->Size() - area.Size();
  auto part = [](float hidden, float room, float otherwise) { return room > 0.01f ? hidden / room : otherwise; };
  return {part(area.x - low.x, room.x, 0), part(area.y - low.y, room.y, 1)};
}
void ScrollView::SetNormalized(Vec2 to) {
  UIRect* rect = Rectangle();
  if (!rect || !Content()->Parent()->Rectangle()) return;
  Vec2 room = rect->Size() - Content()->Parent()->Rectangle()->Size(), now = Normalized();
  room = {std::max(room.x, 0.f), std::max(room.y, 0.f)};
  Stop();
  Put(rect->AnchoredPosition() + (now - to) * room);
}

// A touch stops a moving list and those around it. If the list was fast, the touch doesn't press anything.
bool ScrollView::OnTouched(const Touch& touch) {
  const bool flung = speed_.Length() > kFlung;
  Stop();
  return (parent && parent->OnTouched(touch)) || flung;
}
void ScrollView::OnDragBegin(const Touch& touch) {
  Vec2 way = touch.at - touch.from;
  passedOn_ = parent && (std::abs(way.x) > std::abs(way.y)) != *horizontal && horizontal != vertical;
  if (passedOn_) return parent->OnDragBegin(touch);
  DragBegun(touch);
  Stop();
  dragging_ = true;
  if (!Rectangle() || !Content()->Parent()) return;
  ScreenToLocal(*Content()->Parent(), touch.at, finger_);
  Hold();
  last_ = held_;
}
// Continues the drag from where the content is now, even if that is beyond its end.
void ScrollView::Hold() {
  held_ = pulled_ = Rectangle()->AnchoredPosition();
  UIRect* view = Content()->Parent()->Rectangle();
  if (!view || *kind != ScrollKind::Elastic) return;
  const Vec2 beyond = Beyond(held_), size = view->Size() * *give;
  pulled_ += Vec2{Pulled(beyond.x, size.x), Pulled(beyond.y, size.y)} - beyond;
}
// Code has moved the content during the drag: the drag continues from there, and that move doesn't count as speed.
void ScrollView::FollowOthers() {
  const Vec2 moved = Rectangle()->AnchoredPosition() - held_;
  if (moved == Vec2()) return;
  last_ += moved;
  Hold();
}
void ScrollView::OnDrag(const Touch& touch) {
  if (passedOn_ && parent) return parent->OnDrag(touch);
  Dragged(touch);
  Vec2 now;
  if (!dragging_ || !Rectangle() || !ScreenToLocal(*Content()->Parent(), touch.at, now)) return;
  FollowOthers();
  pulled_ += now - finger_;
  finger_ = now;
  Vec2 position = pulled_, beyond = Beyond(position);
  if (*kind == ScrollKind::Clamped) position -= beyond;
  if (*kind == ScrollKind::Elastic) {
    Vec2 view = Content()->Parent()->Rectangle()->Size() * *give;
    position += Vec2{Rubber(beyond.x, view.x), Rubber(beyond.y, view.y)} - beyond;
  }
  Put(position);
  held_ = Rectangle()->AnchoredPosition();
}
void ScrollView::OnDragEnd(const Touch& touch) {
  if (passedOn_ && parent) return passedOn_ = false, parent->OnDragEnd(touch);
  DragEnded(touch);
  dragging_ = false;
}
void ScrollView::OnScroll(Vec2 steps) {
  UIRect* rect = Rectangle();
  if (!rect) return;
  Stop();
  ScrollTo(rect->AnchoredPosition() - (vertical ? Vec2{0, steps.y} : Vec2{steps.y, 0}) * *wheel);
}

void ScrollView::OnFrame(float) {
  float delta = Time().realDelta;
  UIRect* rect = Rectangle();
  if (!rect || delta <= 0) return;
  Vec2 position = rect->AnchoredPosition();
  if (dragging_) {
    FollowOthers();
    // Smoothed, so that the content keeps the speed of the finger's last moments.
    Vec2 speed = (position - last_) / delta;
    speed_ = inertia ? Lerp(speed_, speed, std::min(delta * 10, 1.f)) : Vec2();
    last_ = position;
    return;
  }
  Vec2 beyond = *kind == ScrollKind::Free ? Vec2() : Beyond(position);
  if (speed_ == Vec2() && std::abs(beyond.x) < 0.01f && std::abs(beyond.y) < 0.01f) return;
  for (int axis = 0; axis < 2; ++axis) {
    float& speed = Part(speed_, axis);
    float out = Part(beyond, axis);
    if (std::abs(out) > 0.01f) {
      speed = 0;
      float back = out * std::min(delta / kSpringSeconds, 1.f);
      Part(position, axis) -= std::abs(out) < 0.5f || *kind == ScrollKind::Clamped ? out : back;
    } else {
      speed *= std::pow(*slowing, delta);
      if (std::abs(speed) < kStopped) speed = 0;
      Part(position, axis) += speed * delta;
    }
  }
  if (*kind == ScrollKind::Clamped) position -= Beyond(position);
  Put(position);
}

}  // namespace engine
