#pragma once
#include <vector>
#include "config/rows/event_passes.h"

// Calculates the levels of a pass from its rows and the player's points. Row i is level i, and level 0 needs 0 points.
// After the last level, a reward comes again and again.
struct PassLadder {
  std::vector<const GoldenPassRewards*> rows;
  int32_t step = 0;  // points for each repeating reward

  const GoldenPassRewards& Last() const { return *rows.back(); }
  bool IsValid() const;
  int32_t LevelAt(int32_t points) const;  // continues beyond the last level
  // The level for the statistics, which count a level as reached only with more points than it needs, except for the
  // last one.
  int32_t Reported(int32_t points) const;
  int32_t Next(int32_t points) const;  // the level to reach next; after the last level: the repeating reward
  float Part(int32_t points) const;    // progress towards it, from 0 to 1
};
