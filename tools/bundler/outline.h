#pragma once
#include <vector>

#include "engine/scene/math.h"

// Returns the outlines of everything that is at least half opaque, as loops of points in pixels from the upper left
// corner. With y downwards, the inside is on the right of every step, so the outlines of holes run the other way round.
// Leaves out corners that are closer to the line than the tolerance, and tiny specks.
std::vector<std::vector<engine::Vec2>> TraceOutlines(const std::vector<float>& alpha, int width, int height,
                                                     float tolerance);
