#pragma once
#include <vector>
#include "core/item_data.h"

// He has got this while he saw nothing of it, such as for an earlier run of an event, and is shown it when he comes home
// next.
void ShowLater(const std::vector<ItemData>& won);
