#pragma once
#include <cstdint>
#include <vector>
#include "core/item_data.h"

// Rewards on the way up: rows with a rising NeedScore, each of which is paid once.

// How many rows the score has filled: the place of the next one, too.
template <class Row>
size_t PlaceOn(const std::vector<Row>& rows, int32_t score) {
  size_t place = 0;
  while (place < rows.size() && rows[place].NeedScore <= score) ++place;
  return place;
}
// Those that a rise of the score fills.
template <class Row>
std::vector<const Row*> FilledBetween(const std::vector<Row>& rows, int32_t from, int32_t to) {
  std::vector<const Row*> filled;
  for (size_t i = PlaceOn(rows, from); i < PlaceOn(rows, to); ++i) filled.push_back(&rows[i]);
  return filled;
}

// What a row brings: one item, or several in a box.
template <class Row>
std::vector<ItemData> ItemsOfStep(const Row& row) {
  if constexpr (requires { row.ItemCount; })
    return {{row.ItemId, row.ItemCount}};
  else
    return ItemsOf(row.RewardIds, row.RewardCnts);
}
