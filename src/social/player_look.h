#pragma once
#include <cstdint>
#include <string>
#include "engine/scene/node.h"

// Shows a player on a row of a list: its "Head" and its "Name", which is golden while the player's name effect lasts.
// `look` is read by DeserializePlayerExtraInfo. The player of this device is always shown with the current look.
void ShowPlayer(engine::Ref<engine::Node> row, int64_t id, const std::string& name, const std::string& look);
bool IsMe(int64_t player);
