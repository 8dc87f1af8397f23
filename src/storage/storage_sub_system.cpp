#include "storage/storage_sub_system.h"

#include "core/composition.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(StorageSubSystem);

void StorageSubSystem::Init() {
  StorageManager::Instance().Init(NewRoots());
  // After the frame's subsystems and events, and in real time, so that saving continues while a level is paused.
  [[maybe_unused]] static const bool hooked = engine::AtStage(
      engine::Stage::Frame, "the store", [] { StorageManager::Instance().Update(engine::Time().realDelta); });
  engine::Platform::Get().Leaving.Add({this, [] { StorageManager::Instance().SaveChanges(); }});
}
