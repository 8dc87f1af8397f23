#include "modes/match/generator/layers.h"

#include <algorithm>
#include <array>

using namespace engine;

std::vector<GridCell> WalkOver(int32_t columns, int32_t rows, Random& chance) {
  std::vector<GridCell> free, walk;
  for (int32_t x = 0; x < columns; ++x)
    for (int32_t y = 0; y < rows; ++y) free.push_back({x, y});
  auto go = [&](std::vector<GridCell>::iterator to) {
    walk.push_back(*to);
    free.erase(to);
  };
  while (!free.empty()) {
    if (!walk.empty()) {
      std::vector<GridCell> ways{{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
      chance.Shuffle(ways);
      auto next = free.end();
      for (auto [x, y] : ways)
        if (next == free.end()) next = std::ranges::find(free, GridCell{walk.back().column + x, walk.back().row + y});
      if (next != free.end()) {
        go(next);
        continue;
      }
    }
    go(free.begin() + chance.Range(0, int32_t(free.size())));
  }
  return walk;
}

std::vector<std::vector<Vec3>> CutLayers(const PileSpace& space, Vec3 cell, Random& chance) {
  std::vector<std::vector<Vec3>> layers;
  if (cell.x <= 0 || cell.y <= 0 || cell.z <= 0) return layers;
  for (int32_t t = 1; space.floor + float(t) * cell.y < space.ceiling; ++t) {
    const float high = float(t) * cell.y, back = space.back - space.slope * high;
    const float width = 2 * space.side, depth = back - space.front;
    const int32_t columns = int32_t(width / cell.x), rows = int32_t(depth / cell.z);
    if (columns < 1 || rows < 1) break;
    const float x = -space.side + (width - float(columns) * cell.x) / 2;
    const float z = space.front + (depth - float(rows) * cell.z) / 2;
    auto& layer = layers.emplace_back();
    for (auto [column, row] : WalkOver(columns, rows, chance))
      layer.push_back(
          {x + cell.x * (float(column) + 0.5f), space.floor + high - cell.y / 2, z + cell.z * (float(row) + 0.5f)});
  }
  return layers;
}
