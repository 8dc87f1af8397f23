#pragma once
#include <vector>
#include "core/item_data.h"

// Two columns that go together by position. Nothing when they differ in length.
std::vector<ItemData> Rewards(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts);
