#pragma once
#include <string>

// Reads all assets from the bundles in this folder instead of the download folder. For tools, tests and the first
// screens.
void UseAssetPack(const std::string& folder);
