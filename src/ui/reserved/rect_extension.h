#pragma once
#include "engine/ui/ui_rect.h"

// The corners, edges and the middle of a parent.
enum class AnchorType : int32_t {
  BOTTOM = 1,
  RIGHT_TOP,
  LEFT,
  LEFT_TOP,
  MIDDLE,
  RIGHT_BOTTOM,
  RIGHT,
  LEFT_BOTTOM,
  TOP,
};

// Places rectangles from code. Templates don't need this.
namespace RectTransformExtension {
void SetFullRect(engine::UIRect& rect);  // over the whole parent
void CopyPositionFrom(engine::UIRect& to, const engine::UIRect& from);
void SetRectTransformAnchor(engine::UIRect& rect, AnchorType type);
inline void ReSetSize(engine::UIRect& rect, engine::Vec2 size) { rect.SetSize(size); }  // keeps the anchors
void SetLocalPositionZ(engine::Node& node, float z);
void MoveOrigin(engine::UIRect& rect);  // centres it in the parent
// Moves the rectangle to this distance from the parent's edges, but keeps its anchors.
void SetMargin(engine::UIRect& rect, AnchorType type, engine::Vec2 margin);
// Anchors the rectangle to the edges, so that it stays there when the parent grows.
void SetAnchorWithMarginAndSize(engine::UIRect& rect, AnchorType type, engine::Vec2 margin, engine::Vec2 size);
inline void SetAnchorWithMargin(engine::UIRect& rect, AnchorType type, engine::Vec2 margin) {
  SetAnchorWithMarginAndSize(rect, type, margin, rect.Size());
}
}  // namespace RectTransformExtension
