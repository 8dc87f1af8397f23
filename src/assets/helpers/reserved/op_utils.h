#pragma once
#include "assets/resources_manager.h"
#include "engine/data/text.h"

// Lets go of what was loaded: the next load reads it anew. Whoever still shows it keeps it.
namespace OpUtils {

inline void UnloadSpriteAtlas(std::string_view atlasName) {
  if (!atlasName.empty()) ResourcesManager::Instance().UnloadSpriteAtlasImmediateVariant(atlasName);
}
inline void UnloadObjFromBundleManager(std::string_view path) {
  if (!path.empty()) ResourcesManager::Instance().ReleaseRes(engine::LowerAscii(path), true);
}
inline void ReleaseRes(std::string_view path, engine::Ref<engine::Node> made) {  // with what was made of it
  UnloadObjFromBundleManager(path);
  if (made) engine::Destroy(made);
}

}  // namespace OpUtils
