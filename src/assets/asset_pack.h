#pragma once
#include <string>

// Reads all assets from the bundles below a folder, each opened when it is first asked for. For tools, tests and the
// first screens; the game's own loading knows downloads and versions, too.
void UseAssetPack(const std::string& folder);
