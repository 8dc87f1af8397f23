/*
 * Draws random numbers from a growing range, and switches all particle effects in a subtree on or
 * off through one shared helper.
 */
#include "ui/reserved/engine_extension.h"

#include <atomic>
#include <limits>
#include <vector>

#include "core/reserved/thread_safe_random.h"
#include "engine/draw/particles.h"

using namespace engine;

int32_t EngineExtension::GetRandomInt() {
  // Shared by all threads, although each draws from its own generator. The first call uses
  // Range(0, 1), the tenth Range(0, 10).
  static std::atomic<int32_t> most = 0;
  if (most < std::numeric_limits<int32_t>::max()) ++most;
  return ThreadSafeRandom::ThisThreadsRandom().Range(0, most);
}

namespace {
// A null target is ignored.
void Switch(Ref<Node> target, bool on) {
  if (!target) return;
  std::vector<Ref<Particles>> all;
  target->CollectBelow(all);
  for (auto& effect : all) {
    effect->SetEmits(on);
    on ? effect->Play(false) : effect->Stop(false);
  }
}
}  // namespace
void EngineExtension::PlayParticle(Ref<Node> target) { Switch(target, true); }
void EngineExtension::StopParticle(Ref<Node> target) { Switch(target, false); }
