#pragma once
#include <cstdlib>
#include <string>

#include "assets/asset_pack.h"

// Returns the folder with the content that this build has made.
inline std::string BuiltContent() {
  const char* folder = std::getenv("GAME_CONTENT");
  return folder ? folder : "";
}
inline void UseBuiltContent() { UseAssetPack(BuiltContent() + "/assetpack"); }
