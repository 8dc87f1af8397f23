#pragma once
#include <cstdint>
#include "config/rows/t_match.h"

class TMatchLevelData;

// What main levels cost the player, and what they bring.
namespace Progress {
int32_t MainLevel();                                // the one that is played next
TMatch::Layout NextLayout();                        // adapted to this player
bool TakeLife(int32_t level);                       // false: it cost none
void Win(TMatchLevelData& level, bool returnLife);  // books the win, which opens the next level
}  // namespace Progress
