#pragma once
#include "engine/ui/ui_rect.h"
#include "ui/bubbles/bubbles.h"

// For a bubble that speaks of many things: places it so far above the middle of one, before it shows.
inline void PlaceBubble(BasicBubbleView& bubble, const engine::Node& thing, float above) {
  auto node = bubble.SceneObject();
  auto tail = node->Find("Tail");
  // Near an edge it stands aside, and its tail as far the other way.
  const float aside = tail ? -engine::RectOf(tail).AnchoredPosition().x : 0;
  node->SetWorldPosition(thing.ToWorld({aside, above, 0}));
}
