#pragma once
#include <map>
#include <string>
#include "core/manager.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/pool.h"

// A component that is notified when its node is taken from a pool and returned to it.
class PoolableComponent : public engine::Component {
 public:
  virtual void OnSpawn() = 0;
  virtual void OnDespawn() = 0;
};

// Has a pool for each template whose instances come and go often: effects, icons, bubbles.
class GameObjectPoolManager : public Manager<GameObjectPoolManager> {
 public:
  // Returns null if there is no such template.
  engine::Ref<engine::Node> SpawnGameObject(std::string_view path);
  bool IsSpawned(engine::Ref<engine::Node> object) const;
  // Returns the object to its pool. An object that isn't from a pool is destroyed.
  void RecycleGameObject(engine::Ref<engine::Node> object);
  void RecycleLater(engine::Ref<engine::Node> object, float seconds, bool unscaled = false);
  void RecycleAllSpawnedObjects();
  void ClearObjectPool(std::string_view path);  // destroys all instances, including those in use

  // Creates this many unused instances in advance. The callback isn't called if there is no such template.
  void PreloadGameObjectAsync(std::string_view path, int count, engine::Callback<void()> callback = nullptr);
  engine::Task<> PreloadGameObject(std::string path, int count, float interval,
                                   engine::Callback<void()> callback = nullptr);
  engine::Pool& GetGameObjectPool(std::string_view path);

 private:
  std::map<std::string, engine::Own<engine::Pool>, std::less<>> gameObjectPools_;
};
