#pragma once
#include <cstdlib>
#include <string>

#include "assets/asset_pack.h"

// The content that this build made, where tests and benchmarks find it.
inline std::string BuiltContent() {
  const char* folder = std::getenv("GAME_CONTENT");
  return folder ? folder : "";
}
inline void UseBuiltContent() { UseAssetPack(BuiltContent() + "/assetpack"); }
