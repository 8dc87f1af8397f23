#pragma once
#include <vector>
#include "core/item_data.h"

// Shows items when the player next comes home. Use it for items that were granted without the player seeing it, such as
// prizes for an earlier run of an event.
void ShowLater(const std::vector<ItemData>& won);
void DontShowLater(const std::vector<ItemData>& won);  // a window shows them after all
