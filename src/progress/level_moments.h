#pragma once
#include "core/played_level.h"

// Announces the moments of a level to live events (LiveEvent::OnLevelBegins etc.) and to listeners of events such as
// "TMATCH_GAME_ENTER" and "SCREW_GAME_WIN". They are all called before these functions return. Only the triple match
// and the screw puzzle use this. Live events aren't told of special levels.
namespace LevelMoments {
void Begin(const PlayedLevel& level);  // the board is complete, so events can place their items on it
void Win(const PlayedLevel& level);    // call it in the same save that records the win
void Leave(const PlayedLevel& level, bool won);
}  // namespace LevelMoments
