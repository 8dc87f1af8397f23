#pragma once
#include "engine/scene/node.h"

// Windows of hard levels wear other colours: violet for hard ones, red for the hardest.
void DressForLevel(engine::Ref<engine::Node> window);      // the one that is played, else the next
void DressForNextLevel(engine::Ref<engine::Node> window);  // on the player's own road
