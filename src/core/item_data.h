#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

// An item and its count, as used in all rewards, costs and lists of items.
struct ItemData {
  int32_t id = 0;   // in the item table
  int32_t cnt = 0;  // for an item with a duration: multiplies the duration
  bool operator==(const ItemData&) const = default;
};

constexpr int32_t kCoinItem = 1;

// Combines two table columns, the ids and their counts, by index. Ids without a count are left out.
inline std::vector<ItemData> ItemsOf(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
  std::vector<ItemData> items;
  for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) items.push_back({ids[i], counts[i]});
  return items;
}

// Something that a level grants or costs, as its windows show it.
struct TMatchRewardItemData {
  std::string atlasName, iconName;
  bool isShowNum = false;
  int32_t num = 0;
};
