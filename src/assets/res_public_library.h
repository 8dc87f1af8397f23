#pragma once
#include <vector>

#include "assets/version_info.h"
#include "engine/data/fields.h"

template <>
inline constexpr bool engine::kIsRecord<ResPublicLibraryCommit> = true;

// The shared libraries from which the build takes bundles: "Settings/ResPublicLibraryController". The game itself uses
// the commits in its manifest.
struct ResPublicLibraryController {
  std::vector<ResPublicLibraryCommit> Commit_Android, Commit_iOS, Commit_Mac, Commit_Win;

  static ResPublicLibraryController& Instance();
};
