#pragma once
#include <cstdint>
#include "core/enums/screw.h"

// What the tables say of a level of the main road, for this player's group. After the last one some come again, for
// ever.
struct ScrewLevelRow {
  int32_t levelId = 0;  // of the file; 0: the tables have none
  int32_t seconds = 0;  // 0: without a clock
  int32_t difficulty = 0;
  bool Hard() const { return difficulty == 1; }
};
ScrewLevelRow FindScrewLevel(int32_t index);

// Shapes and what holds screws: each is first met in one level.
GameFeatureType ScrewFeatureOf(int32_t level);
struct ScrewUnlock {
  GameFeatureType feature = GameFeatureType::None;  // None: all are known
  int32_t done = 0, of = 0;                         // levels since the last one
  float Part() const { return of > 0 ? float(done) / float(of) : 0; }
};
ScrewUnlock NextScrewUnlock(int32_t level, bool reached);  // reached: the one of this very level counts
