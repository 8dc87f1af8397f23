#include "core/reserved/skeleton_animation_change.h"

using namespace engine;

GAME_COMPONENT(SkeletonAnimationChange);

void SkeletonAnimationChange::CheckAnimationChange(bool forcePlay) {
  const int32_t index = AnimationIndex_Int;
  if (!forcePlay && lastAnimationIndex_ == index) return;
  Ref<SkeletonGraphic> figure = *m_skeletonGraphic;
  if (!figure || !figure->pose.Data()) return;
  auto& animations = figure->pose.Data()->animations;
  if (index < 0 || index >= int32_t(animations.size())) return;
  const bool fresh = forcePlay || lastAnimationIndex_ < 0;
  if (fresh) figure->pose.Stop(0);
  figure->pose.Play(0, animations[size_t(index)].name, AnimationLoop_Bool);
  if (fresh) figure->pose.Advance(0);  // shows the first frame immediately
  lastAnimationIndex_ = index;
}
