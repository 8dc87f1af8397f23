#pragma once
#include <cstdint>
#include <string>

// So many of an item: the unit of every reward, cost and list of items.
struct ItemData {
  int32_t id = 0;   // of the item table
  int32_t cnt = 0;  // of an item that lasts a time: how many times its time
  bool operator==(const ItemData&) const = default;
};

// What a level brings or takes, as its windows show it.
struct TMatchRewardItemData {
  std::string atlasName, iconName;
  bool isShowNum = false;
  int32_t num = 0;
};
