#pragma once
#include <string_view>
#include "engine/motion/animator.h"

namespace EngineExtension {
int32_t GetRandomInt();  // from a range that starts with only 0 and grows by 1 with each call
// Start and stop the particles of a node and of all nodes below it.
void PlayParticle(engine::Ref<engine::Node> target);
void StopParticle(engine::Ref<engine::Node> target);
}  // namespace EngineExtension

namespace AnimatorUtils {
inline const engine::Clip* GetClipInfo(const engine::Animator& animator, std::string_view clipName) {
  return *animator.data ? (*animator.data)->FindClip(clipName) : nullptr;
}
}  // namespace AnimatorUtils
