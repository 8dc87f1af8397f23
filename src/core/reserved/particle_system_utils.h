#pragma once
#include <vector>
#include "engine/draw/particles.h"

// Starts and stops effects; null is allowed. Particles that are already flying live on to their end.
namespace ParticleSystemUtils {

inline void Play(engine::Ref<engine::Particles> effect, bool withChildren) {
  if (effect) effect->Play(withChildren);
}
inline void Stop(engine::Ref<engine::Particles> effect, bool withChildren) {
  if (effect) effect->Stop(withChildren);
}
inline void Play(const std::vector<engine::Ref<engine::Particles>>& effects, bool withChildren) {
  for (auto& effect : effects) Play(effect, withChildren);
}
inline void Stop(const std::vector<engine::Ref<engine::Particles>>& effects, bool withChildren) {
  for (auto& effect : effects) Stop(effect, withChildren);
}

}  // namespace ParticleSystemUtils
