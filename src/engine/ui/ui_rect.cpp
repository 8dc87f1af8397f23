#include "engine/ui/ui_rect.h"

#include "engine/ui/layout.h"

namespace engine {

GAME_COMPONENT(UIRect);

void UIRect::OnAttached() {
  detail::rectPlaced = [](UIRect& rect) { rect.Placed(); };
  node()->rect_ = this;
  if (Node* parent = node()->Parent()) above_ = parent->rect_;
  Apply();
}
void UIRect::OnDetached() {
  if (node()->rect_ == this) node()->rect_ = nullptr;
}
void UIRect::OnEnabled() { LayoutGroup::Changed(*node()); }
void UIRect::OnDisabled() { LayoutGroup::Changed(*node()); }
void UIRect::OnParentChanged() {
  Node* parent = node()->Parent();
  Ref<UIRect> now = parent ? parent->rect_ : nullptr;
  if (above_ && above_ != now && above_->group_) above_->group_->RequestLayout();
  above_ = now;
  Apply();
  LayoutGroup::Changed(*node());
}

Vec2 UIRect::ParentSize() const {
  Node* parent = node()->Parent();
  return parent && parent->rect_ ? parent->rect_->size_ : Vec2();
}
Vec2 UIRect::Held() const {
  Node* parent = node()->Parent();
  Vec2 size = ParentSize();
  Vec2 from = parent && parent->rect_ ? parent->rect_->pivot_ * size : Vec2();
  return (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_) * size - from;
}
void UIRect::Apply() {
  Vec2 size = sizeDelta_ + (anchorMax_ - anchorMin_) * ParentSize();
  Vec2 at = Held() + position_;
  Node* n = node();
  if (n->position_.x != at.x || n->position_.y != at.y) {
    n->position_.x = at.x;
    n->position_.y = at.y;
    n->MarkMoved();
  }
  if (size == size_) return;
  size_ = size;
  LayoutGroup::Changed(*n);
  for (size_t i = 0; i < n->components_.size(); ++i)
    if (n->components_[i]->Kind().hearsSize) dynamic_cast<SizeListener&>(*n->components_[i]).OnSized();
  for (auto& child : n->children_)
    if (child->rect_) child->rect_->Apply();
}
void UIRect::Placed() { position_ = node()->position_.xy() - Held(); }

void UIRect::Set(Vec2 anchorMin, Vec2 anchorMax, Vec2 pivot, Vec2 position, Vec2 sizeDelta) {
  const bool otherPivot = pivot != pivot_;
  anchorMin_ = anchorMin;
  anchorMax_ = anchorMax;
  pivot_ = pivot;
  position_ = position;
  sizeDelta_ = sizeDelta;
  Apply();
  if (!otherPivot) return;
  for (auto& child : node()->children_)  // their positions count from the pivot
    if (child->rect_) child->rect_->Apply();
}
void UIRect::SetAnchors(Vec2 min, Vec2 max) {
  UpdateLayout();
  Set(min, max, pivot_, position_, sizeDelta_);
}
void UIRect::SetPivot(Vec2 pivot) {
  UpdateLayout();
  Set(anchorMin_, anchorMax_, pivot, position_, sizeDelta_);
}
Vec2 UIRect::AnchoredPosition() const {
  UpdateLayout();
  return position_;
}
void UIRect::SetAnchoredPosition(Vec2 position) {
  UpdateLayout();
  Set(anchorMin_, anchorMax_, pivot_, position, sizeDelta_);
}
Vec2 UIRect::SizeDelta() const {
  UpdateLayout();
  return sizeDelta_;
}
void UIRect::SetSizeDelta(Vec2 size) {
  UpdateLayout();
  Set(anchorMin_, anchorMax_, pivot_, position_, size);
}
Vec2 UIRect::OffsetMin() const { return AnchoredPosition() - sizeDelta_ * pivot_; }
Vec2 UIRect::OffsetMax() const { return AnchoredPosition() + sizeDelta_ * (Vec2{1, 1} - pivot_); }
void UIRect::SetOffsets(Vec2 min, Vec2 max) {
  UpdateLayout();
  Vec2 size = max - min;
  Set(anchorMin_, anchorMax_, pivot_, min + size * pivot_, size);
}
Vec2 UIRect::Size() const {
  UpdateLayout();
  return size_;
}
void UIRect::SetSize(Vec2 size) {
  UpdateLayout();
  SetSizeDelta(size - (anchorMax_ - anchorMin_) * ParentSize());
}
void UIRect::SetInsetAndSize(Edge edge, float inset, float size) {
  bool across = edge == Edge::Left || edge == Edge::Right, end = edge == Edge::Right || edge == Edge::Top;
  auto set = [&](float& low, float& high, float& position, float& delta, float pivot) {
    low = high = end ? 1 : 0;
    delta = size;
    position = end ? -inset - size * (1 - pivot) : inset + size * pivot;
  };
  UpdateLayout();
  Vec2 low = anchorMin_, high = anchorMax_, position = position_, delta = sizeDelta_;
  if (across)
    set(low.x, high.x, position.x, delta.x, pivot_.x);
  else
    set(low.y, high.y, position.y, delta.y, pivot_.y);
  Set(low, high, pivot_, position, delta);
}
Rect UIRect::Area() const {
  Vec2 size = Size();
  return {-pivot_.x * size.x, -pivot_.y * size.y, size.x, size.y};
}
void UIRect::WorldCorners(Vec3 (&corners)[4]) const {
  Rect a = Area();
  const Mat4& world = node()->World();
  corners[0] = world.Point({a.x, a.y});
  corners[1] = world.Point({a.x, a.Top()});
  corners[2] = world.Point({a.Right(), a.Top()});
  corners[3] = world.Point({a.Right(), a.y});
}
bool UIRect::Contains(Vec3 world) const { return Area().Contains(node()->ToLocal(world).xy()); }

UIRect& RectOf(Ref<Node> node) {
  if (!node->Rectangle()) node->Add<UIRect>();
  return *node->Rectangle();
}

}  // namespace engine
