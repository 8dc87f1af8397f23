#pragma once
#include <cstdint>
#include "config/rows/t_match.h"

class TMatchLevelData;

// What levels of the main road cost the player and bring him.
namespace Progress {
int32_t MainLevel();                                // that is played next
TMatch::Layout NextLayout();                        // as this player gets it
bool TakeLife(int32_t level);                       // false: it cost none
void Win(TMatchLevelData& level, bool returnLife);  // the next level is open
}  // namespace Progress
