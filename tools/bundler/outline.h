#pragma once
#include <vector>

#include "engine/scene/math.h"

// The edges of what is at least half opaque, as loops of points in pixels from the upper left corner. Seen with y
// downwards, the inside is at the right of every step: holes run the other way round. Corners that lie closer to the
// line than the tolerance are left out; specks vanish.
std::vector<std::vector<engine::Vec2>> TraceOutlines(const std::vector<float>& alpha, int width, int height,
                                                     float tolerance);
