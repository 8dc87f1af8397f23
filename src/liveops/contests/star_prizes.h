#pragma once
#include <functional>
#include <numeric>
#include <string>
#include "engine/data/text.h"
#include "liveops/framework/draws.h"
#include "social/ranks/rank_view.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

// The rewards of star contests: each rank gets at most one item from each pool of its row. Ranks without a row get the
// same as the last row.
struct StarPrize {
  std::vector<ItemData> items;
  int32_t box = 0;  // grade of the box
};
// Draws the reward for a rank. Once a run is over, its id is the seed, so that a player who looks into the box first
// will find the same items when it opens. Before that, `run` is empty, and each call draws another example.
template <class Row>
StarPrize DrawStarPrize(const std::vector<Row>& rows, int32_t rank, const std::string& run) {
  const auto found = RankRow(rows, rank);
  if (rows.empty()) return {};
  Row row = found ? *found : rows.back();
  // The item after the last percentage gets what is left of the 100. So the first pool always gives its first item if
  // it has no percentages; the other pools need some.
  for (auto* percents : {&row.RandomRewardPro1, &row.RandomRewardPro2, &row.RandomRewardPro3})
    if (percents == &row.RandomRewardPro1 || !percents->empty())
      percents->push_back(100 - std::accumulate(percents->begin(), percents->end(), 0));
  engine::Random decided(
      std::hash<std::string>()(engine::Format("{0} {1} {2}", run, *GetStorage<StorageCommon>().playerId, rank)));
  return {DrawPools(row, run.empty() ? engine::Chance() : decided), GradeOfStarBox(row.BoxType)};
}
// run: returns the id of the run once that is over, and an empty text before
template <class Row>
RankLook StarLookOf(const std::vector<Row>& rows, std::string icon, std::function<std::string()> run) {
  RankLook look = RankLookOf(rows, std::move(icon), &GradeOfStarBox);
  look.rewards = [&rows, run = std::move(run)](int32_t rank) { return DrawStarPrize(rows, rank, run()).items; };
  return look;
}
