#pragma once
#include "assets/resources_manager.h"
#include "engine/data/text.h"

// Releases loaded assets, so that the next load reads them again. Whatever still uses them keeps them.
namespace OpUtils {

inline void UnloadSpriteAtlas(std::string_view atlasName) {
  if (!atlasName.empty()) ResourcesManager::Instance().UnloadSpriteAtlasImmediateVariant(atlasName);
}
inline void UnloadObjFromBundleManager(std::string_view path) {
  if (!path.empty()) ResourcesManager::Instance().ReleaseRes(engine::LowerAscii(path), true);
}
inline void ReleaseRes(std::string_view path, engine::Ref<engine::Node> made) {  // also destroys `made`
  UnloadObjFromBundleManager(path);
  if (made) engine::Destroy(made);
}

}  // namespace OpUtils
