#pragma once
#include <vector>

#include "assets/version_info.h"
#include "engine/data/fields.h"

template <>
inline constexpr bool engine::kIsRecord<ResPublicLibraryCommit> = true;

// The shared libraries that the build takes bundles from: "Settings/ResPublicLibraryController". The game itself goes
// by the commits of its manifest.
struct ResPublicLibraryController {
  std::vector<ResPublicLibraryCommit> Commit_Android, Commit_iOS, Commit_Mac, Commit_Win;

  static ResPublicLibraryController& Instance();
};
