#pragma once
#include "engine/motion/skeleton.h"

// Dresses a figure in several skins at once whenever it wakes. A clip puts it on by switching its node on.
class SkeletonSkinSwitcherBehaviour : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::SkeletonGraphic>> skeletonGraphic;
  engine::Setting<std::string> skinsToCombine;  // "body, hat_red"; later ones lie over earlier ones
  void OnEnabled() override;
};
