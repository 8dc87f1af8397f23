#pragma once
#include <cstdint>
#include <map>
#include "core/played_level.h"

// Plays a level of the main game, from its beginning until the player is home. Only sends the events, and doesn't show
// the level.
//   PlayLevel({{713, 9}});  // won, with nine of that toy in the bar
//   PlayLevel({}, false);   // lost
void PlayLevel(const std::map<int32_t, int32_t>& toys = {}, bool won = true);
void PlayScrewLevel(bool won = true);  // with 24 screws

// The same in two steps, for what happens in between.
PlayedLevel BeginLevel();
void EndLevel(const PlayedLevel& level, const std::map<int32_t, int32_t>& toys = {}, bool won = true,
              int32_t stars = 3);
PlayedLevel BeginScrewLevel();
void EndScrewLevel(const PlayedLevel& level, bool won);
