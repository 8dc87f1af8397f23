#pragma once
#include <string_view>
#include "engine/motion/animator.h"

namespace EngineExtension {
int32_t GetRandomInt();  // 0 at first, and one more is possible with each call
// The effects of a node and of all below it.
void PlayParticle(engine::Ref<engine::Node> target);
void StopParticle(engine::Ref<engine::Node> target);
}  // namespace EngineExtension

namespace AnimatorUtils {
inline const engine::Clip* GetClipInfo(const engine::Animator& animator, std::string_view clipName) {
  return *animator.data ? (*animator.data)->FindClip(clipName) : nullptr;
}
}  // namespace AnimatorUtils
