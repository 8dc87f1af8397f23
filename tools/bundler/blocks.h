#pragma once
#include <vector>

#include "engine/draw/atlas_file.h"

// Compresses an atlas's pixels into blocks, for all mipmap levels.
void PackPixels(engine::AtlasFile& file);
