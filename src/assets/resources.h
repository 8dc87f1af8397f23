#pragma once
#include "assets/resources_manager.h"

// Shorthands for loading assets. A path consists of folders and a name without extension: "Prefabs/UI/Shop/ShopPopup".

// Returns null if the asset is missing or damaged; never throws. Without the cache, the asset is freed when nothing
// uses it any more. deepPath: the part of the path below the bundle's folder.
template <class T>
std::shared_ptr<T> LoadResource(std::string_view path, bool cache = true, std::string_view deepPath = {}) {
  return ResourcesManager::Instance().LoadResource<T>(path, cache, deepPath);
}
// Calls `done` exactly once, immediately if the asset is already loaded.
template <class T>
void LoadResourceAsync(std::string_view path, engine::Callback<void(std::shared_ptr<T>)> done, bool cache = true) {
  ResourcesManager::Instance().LoadResourceAsync<T>(path, std::move(done), cache);
}

// Finds a picture by the names of its atlas and its own, in the resolution that is on the device. `quiet`: logs nothing
// if the atlas has no such picture.
inline std::shared_ptr<const engine::Sprite> GetSpriteVariant(std::string_view atlas, std::string_view sprite,
                                                              bool quiet = false) {
  return ResourcesManager::Instance().GetSpriteVariant(atlas, sprite, quiet);
}
// Loads an atlas in the background, for a window that is likely to open soon and would otherwise freeze while loading.
void PrepareAtlas(std::string_view atlas);
// Loads a picture that isn't in an atlas, such as "Textures/Decoration/BuildingIcons/1/fountain".
std::shared_ptr<const engine::Sprite> LoadPicture(std::string_view path, bool cache = true);
