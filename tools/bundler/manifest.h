#pragma once
#include <string>

#include "sources.h"

struct AssetConfigController;
AssetConfigController ReadAssetConfig(const Sources& sources);  // as content/Settings has it

// Writes what the game reads before any bundle: the settings, the list of atlases, the manifest. The app contains all
// bundles and runs without a resource server. Also writes the files of such a server to server/, and to split/ an app
// that downloads its music, high-resolution pictures and the fonts for players' names from there. Removes bundles whose
// sources are gone.
void WriteManifest(const Sources& sources, const std::string& target);
