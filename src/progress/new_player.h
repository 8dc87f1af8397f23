#pragma once

// Whether the player is still so new that the lobby offers him things by itself: by his level, and by the days since he
// installed the game.
bool IsNewPlayer();
