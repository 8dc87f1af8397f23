#pragma once
#include "engine/scene/node.h"

namespace engine {

class LayoutGroup;
class SizeFitter;

enum class Edge : uint8_t { Left, Right, Top, Bottom };

// The rectangle of a node on a screen. Two anchors (0 to 1 on each axis) attach it to its parent's rectangle. On an
// axis where they are equal, it has a size of its own; otherwise it grows with the parent. y points up. Positions and
// sizes are always up to date, because reading them does any pending layout first.
class UIRect final : public Component {
 public:
  Vec2 AnchorMin() const { return anchorMin_; }
  Vec2 AnchorMax() const { return anchorMax_; }
  Vec2 Pivot() const { return pivot_; }
  void SetAnchors(Vec2 min, Vec2 max);
  void SetPivot(Vec2 pivot);
  // The pivot's position, relative to where the anchors place it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  // The size, minus the distance between the anchors.
  Vec2 SizeDelta() const;
  void SetSizeDelta(Vec2 size);
  Vec2 OffsetMin() const;  // of the lower left corner from the lower left anchor
  Vec2 OffsetMax() const;  // of the upper right corner from the upper right anchor
  void SetOffsets(Vec2 min, Vec2 max);

  Vec2 Size() const;
  void SetSize(Vec2 size);  // keeps the anchors
  void SetInsetAndSize(Edge edge, float inset, float size);
  Rect Area() const;                            // in this node's own space, whose origin is the pivot
  void WorldCorners(Vec3 (&corners)[4]) const;  // lower left, upper left, upper right, lower right
  bool Contains(Vec3 world) const;

  // Sets all of these at once, as templates do.
  void Set(Vec2 anchorMin, Vec2 anchorMax, Vec2 pivot, Vec2 position, Vec2 sizeDelta);

  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnParentChanged() override;

 private:
  friend class LayoutGroup;
  friend class SizeFitter;
  friend void UpdateLayout();
  void Apply();       // calculates size and position from the anchors
  void Placed();      // called when code has moved the node
  Vec2 Held() const;  // where the anchors place the pivot, in the parent's space
  Vec2 ParentSize() const;

  Vec2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f}, position_, sizeDelta_{100, 100};
  Vec2 size_{100, 100};
  LayoutGroup* group_ = nullptr;  // on this node: arranges the children
  SizeFitter* fitter_ = nullptr;  // on this node: decides its size
  Ref<UIRect> above_;             // the parent's rectangle at the last OnParentChanged()
};

// Returns the rectangle of a node, and adds one if there is none.
UIRect& RectOf(Ref<Node> node);

// Interface of components that are told when the size of their node's rectangle changes.
class SizeListener {
 public:
  virtual ~SizeListener() = default;
  virtual void OnSized() = 0;
};

}  // namespace engine
