#pragma once
#include "engine/motion/skeleton.h"

// Plays an animation of a skeleton by index. Animation clips can change the index over time.
class SkeletonAnimationChange : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::SkeletonGraphic>> m_skeletonGraphic;
  engine::Setting<int32_t> AnimationIndex_Int{0};
  engine::Setting<bool> AnimationLoop_Bool{false};
  void OnEnabled() override { CheckAnimationChange(true); }
  void OnFrame(float) override { CheckAnimationChange(false); }
  void CheckAnimationChange(bool forcePlay);  // true: restarts even if the same animation is playing

 private:
  int32_t lastAnimationIndex_ = -1;
};
