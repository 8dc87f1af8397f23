#pragma once
#include "engine/scene/node.h"

namespace engine {

enum class Edge : uint8_t { Left, Right, Top, Bottom };

// The rectangle of a node on a screen. It hangs on its parent's rectangle by two anchors (0 to 1 on each axis): where
// they coincide the size is its own, where they differ it grows with the parent. y points up.
// Changes are laid out once a frame, or as soon as somebody reads a placement.
class UIRect : public Component {
 public:
  Vec2 AnchorMin() const;
  Vec2 AnchorMax() const;
  Vec2 Pivot() const;
  void SetAnchors(Vec2 min, Vec2 max);
  void SetPivot(Vec2 pivot);
  // The pivot's place, from where the anchors hold it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  // The size beyond what the anchors span.
  Vec2 SizeDelta() const;
  void SetSizeDelta(Vec2 size);
  Vec2 OffsetMin() const;  // of the lower left corner from the lower left anchor
  Vec2 OffsetMax() const;
  void SetOffsets(Vec2 min, Vec2 max);

  Vec2 Size() const;                // as laid out
  void SetSize(Vec2 size);          // under the present anchors
  void SetInsetAndSize(Edge edge, float inset, float size);
  Rect Area() const;                // from the pivot, in this node's space
  void WorldCorners(Vec3 corners[4]) const;  // lower left, upper left, upper right, lower right

  void OnCreated() override;
  void OnDestroyed() override;
  void OnParentChanged() override;
};

// Lays out all that is pending, now.
void SettleLayout();

}  // namespace engine
