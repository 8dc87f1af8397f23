#pragma once
#include <array>
#include <span>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// Cuts an area into triangles. Nested outlines alternate: an area, a hole in it, an area in the hole. They may run in
// either direction, but must not cross.
std::vector<std::array<Vec2, 3>> Triangulate(std::span<const std::vector<Vec2>> outlines);

// Joins triangles that share edges into convex pieces with at most `most` corners, because physics has to handle each
// piece.
std::vector<std::vector<Vec2>> JoinConvex(const std::vector<std::array<Vec2, 3>>& triangles, size_t most);

bool InsideOutline(std::span<const Vec2> outline, Vec2 point);
// Treats nested outlines like Triangulate().
bool InsideOutlines(std::span<const std::vector<Vec2>> outlines, Vec2 point);

}  // namespace engine
