#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/item_data.h"
#include "engine/data/fields.h"
#include "engine/data/random.h"

// Adds at most one of these items to `to`. The columns belong together by index. The chances are in percent; if they
// add up to less than 100, nothing is drawn in the remaining cases. CommonUtils::GetRandomRewardItemData draws in the
// same way.
void DrawItem(std::vector<ItemData>& to, const std::vector<int32_t>& ids, const std::vector<int32_t>& counts,
              const std::vector<int32_t>& percents, engine::Random& chance = engine::Chance());
// Draws at most one item from each of a row's three pools.
template <class Row>
std::vector<ItemData> DrawPools(const Row& row, engine::Random& chance = engine::Chance()) {
  std::vector<ItemData> items;
  DrawItem(items, row.RandomRewardID1, row.RandomRewardCnt1, row.RandomRewardPro1, chance);
  DrawItem(items, row.RandomRewardID2, row.RandomRewardCnt2, row.RandomRewardPro2, chance);
  DrawItem(items, row.RandomRewardID3, row.RandomRewardCnt3, row.RandomRewardPro3, chance);
  return items;
}
// Returns the index that was drawn: 0 if all weights are 0, -1 if there are none.
int32_t DrawWeighted(const std::vector<int32_t>& weights);
// Returns an index drawn by weights in percent: the first one at which the sum of the weights reaches a random number
// from 0 to 99. If the sum never does, it is the last one; -1: there are no weights. CommonUtils::GetRandomWeightResult
// differs: there the sum must exceed the number, and the result may be none.
int32_t DrawPercent(const std::vector<int32_t>& weights, engine::Random& chance = engine::Chance());
// As JSON, for statistics.
std::string ItemsAsText(const std::vector<ItemData>& items);
template <class Row>
std::string RowAsText(const Row& row) {
  engine::JsonWriter out;
  engine::WriteFields(&row, engine::FieldsOf<Row>(), out);
  return std::string(out.Text());
}
