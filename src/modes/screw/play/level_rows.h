#pragma once
#include <cstdint>

// What the tables say of a level of the main road, for this player's group. After the last one some come again, for
// ever.
struct ScrewLevelRow {
  int32_t levelId = 0;  // of the file; 0: the tables have none
  int32_t seconds = 0;  // 0: without a clock
  int32_t difficulty = 0;
  bool Hard() const { return difficulty == 1; }
};
ScrewLevelRow FindScrewLevel(int32_t index);
