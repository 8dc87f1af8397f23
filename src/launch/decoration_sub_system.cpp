#include "launch/decoration_sub_system.h"

#include <algorithm>

#include "core/composition.h"
#include "engine/object/log.h"

GAME_SYSTEM(DecorationSubSystem);

void DecorationSubSystem::RegisterDecoSystem(IDecrationable* system) {
  if (system && std::find(decoSystemList_.begin(), decoSystemList_.end(), system) == decoSystemList_.end())
    decoSystemList_.push_back(system);
}
void DecorationSubSystem::Release() {
  for (auto* system : std::vector(decoSystemList_)) engine::Guarded("the home world's life", [&] { system->Clear(); });
  decoSystemList_.clear();
}
