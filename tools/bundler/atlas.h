#pragma once
#include <string>
#include <vector>

#include "picture.h"

// Lays pictures into one texture and answers the atlas's file. Throws when they don't fit.
std::string PackAtlas(const std::vector<const Picture*>& pictures);
