#pragma once
#include <vector>
#include "config/rows/event_passes.h"

// The levels of a pass as plain functions of its rows and of points. The first row is level 0 at 0 points, row i level
// i; after the last one a reward comes again and again.
struct PassLadder {
  std::vector<const GoldenPassRewards*> rows;
  int32_t step = 0;  // points of each repeating reward

  const GoldenPassRewards& Last() const { return *rows.back(); }
  bool IsSound() const;
  int32_t LevelAt(int32_t points) const;  // goes on beyond the last level
  // As statistics count it: a level is reached only above its points.
  int32_t Reported(int32_t points) const;
  int32_t Next(int32_t points) const;  // the level to reach next, which can be bought
  float Part(int32_t points) const;    // of the way to it
};
