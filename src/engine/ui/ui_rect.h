#pragma once
#include "engine/scene/node.h"

namespace engine {

class LayoutGroup;
class SizeFitter;

enum class Edge : uint8_t { Left, Right, Top, Bottom };

// The rectangle of a node on a screen. It hangs on its parent's rectangle by two anchors (0 to 1 on each axis): where
// they coincide the size is its own, where they differ it grows with the parent. y points up. Whatever is read here is
// right at once: pending layout is settled first.
class UIRect final : public Component {
 public:
  Vec2 AnchorMin() const { return anchor_min_; }
  Vec2 AnchorMax() const { return anchor_max_; }
  Vec2 Pivot() const { return pivot_; }
  void SetAnchors(Vec2 min, Vec2 max);
  void SetPivot(Vec2 pivot);
  // The pivot's place, from where the anchors hold it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  // The size beyond what the anchors span.
  Vec2 SizeDelta() const;
  void SetSizeDelta(Vec2 size);
  Vec2 OffsetMin() const;  // of the lower left corner from the lower left anchor
  Vec2 OffsetMax() const;  // of the upper right corner from the upper right anchor
  void SetOffsets(Vec2 min, Vec2 max);

  Vec2 Size() const;
  void SetSize(Vec2 size);  // under the present anchors
  void SetInsetAndSize(Edge edge, float inset, float size);
  Rect Area() const;                            // in this node's space, so around the pivot
  void WorldCorners(Vec3 (&corners)[4]) const;  // lower left, upper left, upper right, lower right
  bool Contains(Vec3 world) const;

  // All at once, as templates do.
  void Set(Vec2 anchor_min, Vec2 anchor_max, Vec2 pivot, Vec2 position, Vec2 size_delta);

  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnParentChanged() override;

 private:
  friend class LayoutGroup;
  friend class SizeFitter;
  friend void SettleLayout();
  void Apply();       // finds size and place from the anchors
  void Placed();      // code moved the node
  Vec2 Held() const;  // where the anchors hold the pivot, in the parent's space
  Vec2 ParentSize() const;

  Vec2 anchor_min_{0.5f, 0.5f}, anchor_max_{0.5f, 0.5f}, pivot_{0.5f, 0.5f}, position_, size_delta_{100, 100};
  Vec2 size_{100, 100};
  LayoutGroup* group_ = nullptr;  // on this node: arranges the children
  SizeFitter* fitter_ = nullptr;  // on this node: decides its size
  Ref<UIRect> above_;             // the parent's, as it was last seen
};

// The rectangle of a node; made when it has none.
UIRect& RectOf(Ref<Node> node);

// Told when the size of their node's rectangle changes.
class SizeListener {
 public:
  virtual ~SizeListener() = default;
  virtual void OnSized() = 0;
};

}  // namespace engine
