#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/object/callback.h"
#include "minigames/hub/mini_game_model.h"

// Shows the end of a mini-game's level: what was won, and buttons that lead home or to the next level. Everything is
// booked already. `ways` replaces where the buttons lead; without `on`, both lead back. A game that sets them must also
// call PendingReward::Pay where they lead.
struct WaysOn {
  engine::Callback<void()> back, on;
};
void ShowSuccess(const MiniGame& game, std::vector<ItemData> won, WaysOn ways = {});
// For a player who has no free replay left: offers to go home, or to play the level again for a video.
void ShowFailed(const MiniGame& game, engine::Callback<void()> replay);
