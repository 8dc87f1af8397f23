#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

// So many of an item: the unit of every reward, cost and list of items.
struct ItemData {
  int32_t id = 0;   // of the item table
  int32_t cnt = 0;  // of an item that lasts a time: how many times its time
  bool operator==(const ItemData&) const = default;
};

constexpr int32_t kCoinItem = 1;

// Columns of tables that go together by place. An item without a count isn't there.
inline std::vector<ItemData> ItemsOf(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
  std::vector<ItemData> items;
  for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) items.push_back({ids[i], counts[i]});
  return items;
}

// What a level brings or takes, as its windows show it.
struct TMatchRewardItemData {
  std::string atlasName, iconName;
  bool isShowNum = false;
  int32_t num = 0;
};
