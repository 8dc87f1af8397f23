#include "ui/pools/game_object_pool_manager.h"

#include <algorithm>

#include "assets/resources.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"

using namespace engine;

namespace {

// Added to every object from a pool, so that it can be returned to the right one.
struct SpawnedObjectInfo : Component {
  Ref<Pool> pool;
};

}  // namespace

Pool& GameObjectPoolManager::GetGameObjectPool(std::string_view path) {
  auto known = gameObjectPools_.find(path);
  if (known == gameObjectPools_.end()) {
    auto holder = Node::Make(std::string(path), node());
    known = gameObjectPools_.emplace(path, New<Pool>(std::string(path), holder)).first;
  }
  return *known->second;
}

Ref<Node> GameObjectPoolManager::SpawnGameObject(std::string_view path) {
  Pool& pool = GetGameObjectPool(path);
  auto object = pool.Take();
  if (!object) return nullptr;
  object->GetOrAdd<SpawnedObjectInfo>()->pool = &pool;
  if (auto poolable = object->Get<PoolableComponent>()) Guarded(path, [&] { poolable->OnSpawn(); });
  return object;
}
bool GameObjectPoolManager::IsSpawned(Ref<Node> object) const {
  auto info = object ? object->Get<SpawnedObjectInfo>() : nullptr;
  return info && info->pool;
}
void GameObjectPoolManager::RecycleGameObject(Ref<Node> object) {
  if (!object) return;
  auto info = object->Get<SpawnedObjectInfo>();
  if (!info || !info->pool) {
    Log(Format("{0} is of no pool and is destroyed", object->Name()));
    return Destroy(object);
  }
  auto& out = info->pool->InUse();
  if (std::find(out.begin(), out.end(), object) == out.end())
    return LogFault("returned to its pool twice: " + object->Name());
  if (auto poolable = object->Get<PoolableComponent>()) Guarded(object->Name(), [&] { poolable->OnDespawn(); });
  info->pool->Return(object);
}
void GameObjectPoolManager::RecycleLater(Ref<Node> object, float seconds, bool unscaled) {
  CallLater(seconds, {this, [this, object] { RecycleGameObject(object); }}, unscaled);
}
void GameObjectPoolManager::RecycleAllSpawnedObjects() {
  for (auto& [path, pool] : gameObjectPools_)
    for (auto& object : std::vector(pool->InUse())) RecycleGameObject(object);
}
void GameObjectPoolManager::ClearObjectPool(std::string_view path) { GetGameObjectPool(path).Clear(); }

void GameObjectPoolManager::PreloadGameObjectAsync(std::string_view path, int count, Callback<void()> callback) {
  std::string name(path);
  LoadResourceAsync<Template>(path, {this, [this, name, count, callback](std::shared_ptr<Template> loaded) {
                                       if (loaded && GetGameObjectPool(name).Prepare(count) == count) callback();
                                     }});
}
Task<> GameObjectPoolManager::PreloadGameObject(std::string path, int count, float interval,
                                                Callback<void()> callback) {
  for (int i = 0; i < count; ++i) {
    co_await Milliseconds(double(int(interval * 1000)));
    if (!GetGameObjectPool(path).Prepare(1)) co_return;
  }
  callback();
}
