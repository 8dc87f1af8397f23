#pragma once
#include "engine/scene/node.h"

// Scrolls the list around it until it is seen, for a lesson or for what flies there. A column of the lobby goes back to
// its place afterwards, unless the player has moved it himself.
void BringIntoSight(const engine::Ref<engine::Node>& target);
