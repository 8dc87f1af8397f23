#pragma once
#include "modes/match/generator/layers.h"

// Other orders in which toys could take the cells of a layer; all but the walk are the same each time.
using GridCells = std::vector<GridCell>;

GridCells SpiralFromCenter(int32_t columns, int32_t rows);
// Lines to and fro: those next to the start line first, and of two as near the upper or right one. The start line may
// run backwards.
void SortSnake(GridCells& cells, bool backwards, int32_t start, bool horizontal);
// A snake cut into threes, those next to the middle first. What is over is left out, as in all orders of threes.
GridCells ThreesOfSnake(int32_t columns, int32_t rows);
// Straight threes as far as they fit, then corners; those next to the middle first.
GridCells ThreesThatTouch(int32_t columns, int32_t rows);
// Of a long grid's walk: the block in its middle stays, what lies beyond it on both sides follows as snakes.
void TidyEnds(GridCells& walk, int32_t columns, int32_t rows);
