#pragma once
#include <vector>
#include "engine/data/random.h"
#include "engine/scene/math.h"

// The space above a tray's floor, which CutLayers divides into layers of equal cells.
struct PileSpace {
  float side = 0;             // the walls: x, to both sides
  float front = 0, back = 0;  // z, at the floor
  float slope = 0;            // how far the far wall comes forward with each unit of height
  float floor = 0, ceiling = 0;
};
// Returns the layers from the bottom up. The cells of a layer are in the order in which toys take them: a random walk,
// so that a partly filled layer holds a few clusters.
std::vector<std::vector<engine::Vec3>> CutLayers(const PileSpace& space, engine::Vec3 cell, engine::Random& chance);

// A cell of a grid. WalkOver returns all of them, each once.
struct GridCell {
  int32_t column = 0, row = 0;
  bool operator==(const GridCell&) const = default;
};
std::vector<GridCell> WalkOver(int32_t columns, int32_t rows, engine::Random& chance);
