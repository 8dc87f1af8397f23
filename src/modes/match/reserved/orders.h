#pragma once
#include "modes/match/generator/layers.h"

// Other orders in which toys could take the cells of a layer. They are the same each time, except for the walk that
// TidyEnds gets.
using GridCells = std::vector<GridCell>;

GridCells SpiralFromCenter(int32_t columns, int32_t rows);
// Sorts the cells into lines that run to and fro. The lines closest to `start` come first; of two equally close ones,
// the upper or right one does. `backwards` is the direction of the start line.
void SortSnake(GridCells& cells, bool backwards, int32_t start, bool horizontal);
// The cells of a snake in threes, those closest to the middle first. Cells that are left over are omitted, as in all
// orders of threes.
GridCells ThreesOfSnake(int32_t columns, int32_t rows);
// Threes of adjacent cells: straight ones as far as they fit, then corners. Those closest to the middle come first.
GridCells ThreesThatTouch(int32_t columns, int32_t rows);
// For the walk over a long grid: keeps the block in the middle, then adds the cells beyond it on both sides as snakes.
void TidyEnds(GridCells& walk, int32_t columns, int32_t rows);
