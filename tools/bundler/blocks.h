#pragma once
#include <vector>

#include "engine/draw/atlas_file.h"

// Packs an atlas's pixels into blocks, in all sizes.
void PackPixels(engine::AtlasFile& file);
