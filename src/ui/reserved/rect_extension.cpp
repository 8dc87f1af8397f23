#include "ui/reserved/rect_extension.h"

using namespace engine;

namespace {

// Where a type lies in its parent, 0 to 1 on each axis.
bool PointOf(AnchorType type, Vec2& point) {
  constexpr Vec2 kPoints[] = {{0.5f, 0}, {1, 1}, {0, 0.5f}, {0, 1}, {0.5f, 0.5f}, {1, 0}, {1, 0.5f}, {0, 0}, {0.5f, 1}};
  if (type < AnchorType::BOTTOM || type > AnchorType::TOP) return false;
  point = kPoints[int(type) - 1];
  return true;
}

}  // namespace

namespace RectTransformExtension {

void SetFullRect(UIRect& rect) {
  rect.Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {});
  rect.node()->SetScale(1);
}
void CopyPositionFrom(UIRect& to, const UIRect& from) {
  to.Set(from.AnchorMin(), from.AnchorMax(), from.Pivot(), from.AnchoredPosition(), from.SizeDelta());
}
void SetRectTransformAnchor(UIRect& rect, AnchorType type) {
  if (Vec2 point; PointOf(type, point)) rect.SetAnchors(point, point);
}
void SetLocalPositionZ(Node& node, float z) { node.SetPosition({node.Position().x, node.Position().y, z}); }
void MoveOrigin(UIRect& rect) {
  rect.Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, rect.Size());
  rect.node()->SetScale(1);
}
void SetMargin(UIRect& rect, AnchorType type, Vec2 margin) {
  UIRect* parent = rect.node()->Parent() ? rect.node()->Parent()->Rectangle() : nullptr;
  Vec2 point;
  if (!parent || !PointOf(type, point)) return;
  Vec2 room = (parent->Size() - rect.Size()) / 2 - margin;
  rect.node()->SetPosition({(point.x * 2 - 1) * room.x, (point.y * 2 - 1) * room.y, 0});
}
void SetAnchorWithMarginAndSize(UIRect& rect, AnchorType type, Vec2 margin, Vec2 size) {
  Vec2 point;
  if (!PointOf(type, point)) return;
  if (point.x != 0.5f) rect.SetInsetAndSize(point.x > 0.5f ? Edge::Right : Edge::Left, margin.x, size.x);
  if (point.y != 0.5f) rect.SetInsetAndSize(point.y > 0.5f ? Edge::Top : Edge::Bottom, margin.y, size.y);
}

}  // namespace RectTransformExtension
