#pragma once
#include "assets/resources_manager.h"

// What nearly every screen asks for. Paths are folders and a name without ending: "Prefabs/UI/Shop/ShopPopup".

// None when it is missing or damaged; never throws. Without the cache the asset lives as long as somebody holds it.
// The deep path is the part of the path below the bundle's folder.
template <class T>
std::shared_ptr<T> LoadResource(std::string_view path, bool cache = true, std::string_view deep_path = {}) {
  return ResourcesManager::Instance().LoadResource<T>(path, cache, deep_path);
}
// Tells exactly once, inside this call when the asset is there already.
template <class T>
void LoadResourceAsync(std::string_view path, engine::Callback<void(std::shared_ptr<T>)> done, bool cache = true) {
  ResourcesManager::Instance().LoadResourceAsync<T>(path, std::move(done), cache);
}

// A picture by the names of its atlas and its own, in the resolution that is there. Quiet: no line in the log when the
// atlas has no such picture.
inline std::shared_ptr<const engine::Sprite> GetSpriteVariant(std::string_view atlas, std::string_view sprite,
                                                              bool quiet = false) {
  return ResourcesManager::Instance().GetSpriteVariant(atlas, sprite, quiet);
}
// Reads an atlas beside the game, for a window that is likely to open soon and would stand still for it.
void PrepareAtlas(std::string_view atlas);
// A picture that stands alone, "Textures/Decoration/BuildingIcons/1/fountain".
std::shared_ptr<const engine::Sprite> LoadPicture(std::string_view path, bool cache = true);
