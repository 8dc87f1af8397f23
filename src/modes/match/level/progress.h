#pragma once
#include <cstdint>

class TMatchLevelData;

// What levels of the main road cost the player and bring him.
namespace Progress {
int32_t MainLevel();                                // that is played next
bool TakeLife(int32_t level);                       // false: it cost none
void Win(TMatchLevelData& level, bool returnLife);  // the next level is open
}  // namespace Progress
