#pragma once

// The start's step for what a resource update brings to mend the game with. That would be code, and this game never
// runs code that was downloaded: patches are named in the log and left alone.
namespace HotPatchManager {

constexpr const char* ASSET_PATH = "Patches";
constexpr const char* PATCH_LIST = "patchlist";  // a text with a name in each line

void Init();

}  // namespace HotPatchManager
