#include "modes/match/reserved/orders.h"

#include <algorithm>
#include <cstdlib>

#include "engine/data/sort.h"

namespace {

GridCells AllCells(int32_t columns, int32_t rows) {
  GridCells cells;
  for (int32_t x = 0; x < columns; ++x)
    for (int32_t y = 0; y < rows; ++y) cells.push_back({x, y});
  return cells;
}

// Sorts whole threes by their distance from x, y, which are in hundredths of a cell.
GridCells NearestThrees(const GridCells& cells, int32_t x, int32_t y) {
  struct Three {
    size_t at;
    int32_t far = 0;
  };
  std::vector<Three> threes;
  for (size_t i = 0; i + 3 <= cells.size(); i += 3) {
    Three three{i};
    for (size_t k = i; k < i + 3; ++k)
      three.far += std::abs(100 * cells[k].column - x) + std::abs(100 * cells[k].row - y);
    threes.push_back(three);
  }
  engine::StableSort(threes, [](auto& a, auto& b) { return a.far < b.far; });
  GridCells sorted;
  for (auto& three : threes)
    sorted.insert(sorted.end(), cells.begin() + long(three.at), cells.begin() + long(three.at) + 3);
  return sorted;
}

}  // namespace

GridCells SpiralFromCenter(int32_t columns, int32_t rows) {
  GridCells cells;
  if (columns < 1 || rows < 1) return cells;
  const bool wide = columns >= rows;
  const GridCell ways[] = {{wide, !wide}, {!wide, wide}, {-wide, -!wide}, {-!wide, -wide}};
  GridCell at{(columns - 1) / 2, (rows - 1) / 2};
  cells.push_back(at);
  for (int32_t leg = 0; cells.size() < size_t(columns) * size_t(rows); ++leg)
    for (int32_t step = 0; step < leg / 2 + 1; ++step) {
      const GridCell next{at.column + ways[leg % 4].column, at.row + ways[leg % 4].row};
      if (next.column < 0 || next.column >= columns || next.row < 0 || next.row >= rows) continue;
      at = next;
      if (std::ranges::find(cells, at) == cells.end()) cells.push_back(at);
    }
  return cells;
}

void SortSnake(GridCells& cells, bool backwards, int32_t start, bool horizontal) {
  engine::StableSort(cells, [&](const GridCell& a, const GridCell& b) {
    const int32_t lineA = horizontal ? a.row : a.column, lineB = horizontal ? b.row : b.column;
    if (lineA != lineB) {
      const int32_t farA = std::abs(lineA - start), farB = std::abs(lineB - start);
      return farA != farB ? farA < farB : lineA > lineB;
    }
    const int32_t alongA = horizontal ? a.column : a.row, alongB = horizontal ? b.column : b.row;
    return ((lineA - start) % 2 != 0) != backwards ? alongA > alongB : alongA < alongB;
  });
}

GridCells ThreesOfSnake(int32_t columns, int32_t rows) {
  auto cells = AllCells(columns, rows);
  SortSnake(cells, false, 0, true);
  return NearestThrees(cells, 50 * (columns - 1), 50 * (rows - 1));
}

GridCells ThreesThatTouch(int32_t columns, int32_t rows) {
  GridCells taken;
  auto take = [&](GridCell a, GridCell b, GridCell c) {
    for (auto& cell : {a, b, c})
      if (cell.column >= columns || cell.row >= rows || std::ranges::find(taken, cell) != taken.end()) return;
    taken.insert(taken.end(), {a, b, c});
  };
  for (int32_t y = 0; y < rows; ++y)
    for (int32_t x = 0; x < columns; ++x) take({x, y}, {x + 1, y}, {x + 2, y});
  for (int32_t x = 0; x < columns; ++x)
    for (int32_t y = 0; y < rows; ++y) take({x, y}, {x, y + 1}, {x, y + 2});
  for (int32_t x = 0; x < columns; ++x)
    for (int32_t y = 0; y < rows; ++y) take({x, y}, {x + 1, y}, {x, y + 1});
  return NearestThrees(taken, (columns - 1) / 2 * 100, (rows - 1) / 2 * 100);
}

void TidyEnds(GridCells& walk, int32_t columns, int32_t rows) {
  if (std::abs(columns - rows) <= 1) return;
  const bool wide = rows < columns;
  auto along = [wide](const GridCell& cell) { return wide ? cell.column : cell.row; };
  auto across = [wide](const GridCell& cell) { return wide ? cell.row : cell.column; };
  const size_t narrow = size_t(std::min(columns, rows)), count = std::min(narrow * (narrow + 1), walk.size());
  if (count < 2) return;
  GridCells middle(walk.begin(), walk.begin() + long(count)), before, after;
  const auto [low, high] = std::ranges::minmax(middle, {}, along);
  for (size_t i = count; i < walk.size(); ++i) {
    if (along(walk[i]) > along(high)) after.push_back(walk[i]);
    if (along(walk[i]) < along(low)) before.push_back(walk[i]);
  }
  const bool afterNext = along(middle.front()) < along(middle.back());
  GridCells &next = afterNext ? after : before, &last = afterNext ? before : after;
  auto snake = [&](GridCells& block, bool backwards) {
    if (block.empty()) return;
    const auto [first, end] = std::ranges::minmax(block, {}, along);
    SortSnake(block, backwards, along(&block == &before ? end : first), !wide);
  };
  snake(next, across(middle.back()) > across(middle[count - 2]));
  snake(last, false);
  if (last.size() == 5) last = {last.begin() + 1, last.end() - 1};
  for (auto* block : {&next, &last}) block->resize(block->size() / 3 * 3);
  if (last.size() > 3) last = NearestThrees(last, (columns - 1) / 2 * 100, (rows - 1) / 2 * 100);
  walk = std::move(middle);
  for (auto* block : {&next, &last}) walk.insert(walk.end(), block->begin(), block->end());
}
