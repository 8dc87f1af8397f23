#pragma once

// Start-up step for patches that come with a resource update. They would contain code, and the game never runs
// downloaded code, so it only logs their names.
namespace HotPatchManager {

constexpr const char* ASSET_PATH = "Patches";
constexpr const char* PATCH_LIST = "patchlist";  // a text file with one name per line

void Init();

}  // namespace HotPatchManager
