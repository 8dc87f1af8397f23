#pragma once
#include "core/played_level.h"

// What the heaps and the screws tell of a level, and nobody else: live events (LiveEvent::OnLevelBegins and its like),
// and whoever listens to "TMATCH_GAME_ENTER", "SCREW_GAME_WIN" and the like. All of it happens inside the call.
namespace LevelMoments {
void Begin(const PlayedLevel& level);  // the board stands: events lay their things there
void Win(const PlayedLevel& level);    // inside the save that books it
void Leave(const PlayedLevel& level, bool won);
}  // namespace LevelMoments
