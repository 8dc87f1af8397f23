#pragma once
#include <cstdint>
#include "core/enums/screw.h"

// What the tables say about a main level, for this player's group. After the last level, some are repeated forever.
struct ScrewLevelRow {
  int32_t levelId = 0;  // names the file; 0: the tables have no such level
  int32_t seconds = 0;  // 0: without a clock
  int32_t difficulty = 0;
  bool Hard() const { return difficulty == 1; }
};
ScrewLevelRow FindScrewLevel(int32_t index);

// The shape or blocker that appears for the first time in this level; None: nothing new.
GameFeatureType ScrewFeatureOf(int32_t level);
struct ScrewUnlock {
  GameFeatureType feature = GameFeatureType::None;  // the next one; None: all are known
  int32_t done = 0, of = 0;  // levels since the last new feature: done, and needed for the next one
  float Part() const { return of > 0 ? float(done) / float(of) : 0; }
};
// With `reached`, also returns a feature of this very level, with all levels done.
ScrewUnlock NextScrewUnlock(int32_t level, bool reached);
