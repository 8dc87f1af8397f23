#pragma once
#include <string>

#include "sources.h"

// Writes what the game reads before any bundle: the settings, the list of atlases, the manifest; and the tree that a
// resource server hands out. Removes bundles that have no sources any more.
void WriteManifest(const Sources& sources, const std::string& target);
