#pragma once
#include <map>
#include <string>
#include "core/manager.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/pool.h"

// A component that wants to know when its node comes out of a pool and goes back.
class PoolableComponent : public engine::Component {
 public:
  virtual void OnSpawn() = 0;
  virtual void OnDespawn() = 0;
};

// One pool for each template of what comes and goes often: effects, icons, bubbles.
class GameObjectPoolManager : public Manager<GameObjectPoolManager> {
 public:
  // None when there is no such template.
  engine::Ref<engine::Node> SpawnGameObject(std::string_view path);
  bool IsSpawned(engine::Ref<engine::Node> object) const;
  // A thing of no pool is destroyed.
  void RecycleGameObject(engine::Ref<engine::Node> object);
  void RecycleLater(engine::Ref<engine::Node> object, float seconds, bool unscaled = false);
  void RecycleAllSpawnedObjects();
  void ClearObjectPool(std::string_view path);  // destroys them all, also those that are out

  // So many at rest, in advance. The callback doesn't come when there is no such template.
  void PreloadGameObjectAsync(std::string_view path, int count, engine::Callback<void()> callback = nullptr);
  engine::Task<> PreloadGameObject(std::string path, int count, float interval,
                                   engine::Callback<void()> callback = nullptr);
  engine::Pool& GetGameObjectPool(std::string_view path);

 private:
  std::map<std::string, engine::Own<engine::Pool>, std::less<>> gameObjectPools_;
};
