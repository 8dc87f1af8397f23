/*
 * Remembers the name of each group it starts a task in, so that Release can stop them all.
 */
#include "core/reserved/coroutine_manager.h"

#include "core/composition.h"
#include "engine/object/reserved/task_group.h"

GAME_SYSTEM(CoroutineManager);

engine::RunningTask CoroutineManager::StartCoroutine(engine::TaskHandle routine, std::string_view group) {
  groups_.emplace(group);
  return engine::RunInGroup(std::move(routine), group);
}
// The name stays in groups_, so Release stops this group again.
void CoroutineManager::StopAllCoroutines(std::string_view group) { engine::StopGroup(group); }
void CoroutineManager::Release() {
  for (auto& group : groups_) engine::StopGroup(group);
  groups_.clear();
}
