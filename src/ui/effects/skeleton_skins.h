#pragma once
#include "engine/motion/skeleton.h"

// Combines several skins on a figure whenever this component is enabled. So a clip can change the skins by activating
// the node.
class SkeletonSkinSwitcherBehaviour : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::SkeletonGraphic>> skeletonGraphic;
  engine::Setting<std::string> skinsToCombine;  // "body, hat_red"; later ones lie over earlier ones
  void OnEnabled() override;
};
