#pragma once
#include <array>
#include <span>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// Cuts an area into triangles. Of outlines that lie in each other every second one is a hole. They may run either way
// round, and must not cross.
std::vector<std::array<Vec2, 3>> Triangulate(std::span<const std::vector<Vec2>> outlines);

// Joins triangles that share edges to convex pieces of so many corners at most: whoever pays for each
// piece wants few.
std::vector<std::vector<Vec2>> JoinConvex(const std::vector<std::array<Vec2, 3>>& triangles, size_t most);

bool InsideOutline(std::span<const Vec2> outline, Vec2 point);
// Every second one is a hole here, too.
bool InsideOutlines(std::span<const std::vector<Vec2>> outlines, Vec2 point);

}  // namespace engine
