#pragma once
#include <string>
#include <vector>

#include "picture.h"

// Packs pictures into one texture and returns the atlas file. Throws if they don't fit.
std::string PackAtlas(const std::vector<const Picture*>& pictures);
