#pragma once
#include <cstdint>
#include <vector>
#include "core/item_data.h"

// A ladder is a table of rewards: rows with a rising NeedScore, each of which is paid once.

// Returns how many rows the score has completed. This is also the index of the next one.
template <class Row>
size_t CompletedRows(const std::vector<Row>& rows, int32_t score) {
  size_t place = 0;
  while (place < rows.size() && rows[place].NeedScore <= score) ++place;
  return place;
}
// Returns the rows that are completed when the score rises from `from` to `to`.
template <class Row>
std::vector<const Row*> FilledBetween(const std::vector<Row>& rows, int32_t from, int32_t to) {
  std::vector<const Row*> filled;
  for (size_t i = CompletedRows(rows, from); i < CompletedRows(rows, to); ++i) filled.push_back(&rows[i]);
  return filled;
}

// Returns the rewards of a row: one item, or the contents of a box.
template <class Row>
std::vector<ItemData> ItemsOfStep(const Row& row) {
  if constexpr (requires { row.ItemCount; })
    return {{row.ItemId, row.ItemCount}};
  else
    return ItemsOf(row.RewardIds, row.RewardCnts);
}
