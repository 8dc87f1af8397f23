#pragma once
#include "liveops/framework/draws.h"
#include "social/ranks/rank_view.h"

// What the ranks of star contests win: something from each pool of their row. Those in no row win what the last ones
// do.
struct StarPrize {
  std::vector<ItemData> items;
  int32_t box = 0;  // its grade
};
template <class Row>
StarPrize DrawStarPrize(const std::vector<Row>& rows, int32_t rank) {
  const auto found = RankRow(rows, rank);
  if (rows.empty()) return {};
  const Row& row = found ? *found : rows.back();
  return {DrawPools(row), GradeOfRankBox(row.BoxType)};
}
template <class Row>
RankLook StarLookOf(const std::vector<Row>& rows, std::string icon) {
  RankLook look = RankLookOf(rows, std::move(icon));
  look.rewards = [&rows](int32_t rank) { return DrawStarPrize(rows, rank).items; };  // another example each time
  return look;
}
