#pragma once
#include <cstdint>
#include <memory>

class TMatchLevelData;

// A level of the triple match or the screw puzzle, as other features see it. They may keep it after the level is over.
struct PlayedLevel {
  int32_t index = 0;                             // on the main road; the player may be at a later one by now
  int32_t levelId = 0;                           // id of the level's file
  int32_t difficulty = 0;                        // triple match: 1 to 3; screws: 1 is hard
  int32_t screws = 0;                            // number of screws that its boxes take
  bool special = false;                          // not on the main road; live events ignore it
  std::shared_ptr<const TMatchLevelData> match;  // the triple match's level data; null for a screw level
};
