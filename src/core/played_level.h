#pragma once
#include <cstdint>
#include <memory>

class TMatchLevelData;

// A level of the heaps or of the screws, as others hear of it. It is theirs: the level may be over when they read it.
struct PlayedLevel {
  int32_t index = 0;                             // of the main road, whatever the player's next one is by now
  int32_t levelId = 0;                           // of its file
  int32_t difficulty = 0;                        // heaps: from 1 to 3; screws: 1 is hard
  int32_t screws = 0;                            // that its boxes take
  bool special = false;                          // off the main road: events leave it out
  std::shared_ptr<const TMatchLevelData> match;  // of the heaps, as it stands; none: it is one of screws
};
