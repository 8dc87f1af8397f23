#pragma once
#include <vector>
#include "core/item_data.h"

// Combines a column of item ids with one of counts. Empty if they differ in length.
std::vector<ItemData> Rewards(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts);
