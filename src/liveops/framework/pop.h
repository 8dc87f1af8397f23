#pragma once
#include "engine/motion/tween.h"

// Draws the eye to a node: it is larger for a moment.
inline void Pop(engine::Ref<engine::Node> node) {
  engine::KillTweens(node);
  node->SetScale(1.35f);
  engine::ScaleTo(node, 1, 0.35f).SetEase(engine::Ease::OutBack);
}
