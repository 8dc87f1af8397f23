#pragma once
#include <string>

#include "sources.h"

struct AssetConfigController;
AssetConfigController ReadAssetConfig(const Sources& sources);  // as content/Settings has it

// Writes what the game reads before any bundle: the settings, the list of atlases, the manifest. All bundles come with
// the app, so that it runs without a resource server. Beside it: in server/ the tree that such a server hands out, and
// in split/ an app that has to download music, fine pictures and the letters of foreign names from it. Removes bundles
// without sources.
void WriteManifest(const Sources& sources, const std::string& target);
