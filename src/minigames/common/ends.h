#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/object/callback.h"
#include "minigames/hub/mini_game_model.h"

// How a level of a mini-game ends: what it brought, and the way on. Shows only; all is booked.
// It leads home or to the next level, unless the game knows better ways; without one on, both lead back. Such a game
// also pays what was won where it leads.
struct WaysOn {
  engine::Callback<void()> back, on;
};
void ShowSuccess(const MiniGame& game, std::vector<ItemData> won, WaysOn ways = {});
// For who has no free replay left: home, or the same level again for a video.
void ShowFailed(const MiniGame& game, engine::Callback<void()> replay);
