#pragma once
#include <cstdint>
#include <string>
#include "engine/scene/node.h"

// A player on a row of a list: his "Head" and his "Name", golden while his name effect runs. The look is what
// DeserializePlayerExtraInfo reads; the player himself always has his present one.
void ShowPlayer(engine::Ref<engine::Node> row, int64_t id, const std::string& name, const std::string& look);
bool IsMe(int64_t player);
