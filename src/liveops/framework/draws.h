#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/item_data.h"
#include "engine/data/fields.h"
#include "engine/data/random.h"

// One of these items by its chance in percent; what is missing to 100 gives nothing. Columns that go together by place.
// CommonUtils::GetRandomRewardItemData draws alike.
void DrawItem(std::vector<ItemData>& to, const std::vector<int32_t>& ids, const std::vector<int32_t>& counts,
              const std::vector<int32_t>& percents, engine::Random& chance = engine::Chance());
// One from each of a row's three pools.
template <class Row>
std::vector<ItemData> DrawPools(const Row& row, engine::Random& chance = engine::Chance()) {
  std::vector<ItemData> items;
  DrawItem(items, row.RandomRewardID1, row.RandomRewardCnt1, row.RandomRewardPro1, chance);
  DrawItem(items, row.RandomRewardID2, row.RandomRewardCnt2, row.RandomRewardPro2, chance);
  DrawItem(items, row.RandomRewardID3, row.RandomRewardCnt3, row.RandomRewardPro3, chance);
  return items;
}
// The place that was drawn; the first one when all weigh nothing; -1: there are no weights.
int32_t DrawWeighted(const std::vector<int32_t>& weights);
// Weights in percent, one after the other: the first up to whose end a draw from 0 to 99 comes, that end included. Past
// what they add up to it is the last one; -1: there are none. CommonUtils::GetRandomWeightResult leaves that end out
// and may hit none.
int32_t DrawPercent(const std::vector<int32_t>& weights, engine::Random& chance = engine::Chance());
// As JSON, for statistics.
std::string ItemsAsText(const std::vector<ItemData>& items);
template <class Row>
std::string RowAsText(const Row& row) {
  engine::JsonWriter out;
  engine::WriteFields(&row, engine::FieldsOf<Row>(), out);
  return std::string(out.Text());
}
