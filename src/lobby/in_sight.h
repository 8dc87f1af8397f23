#pragma once
#include "engine/scene/node.h"

// Scrolls the list that contains the target until the target is visible, for a lesson or for items that fly there. The
// lobby's columns scroll back afterwards, unless the player has scrolled them.
void BringIntoSight(const engine::Ref<engine::Node>& target);
