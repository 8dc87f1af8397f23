#pragma once
#include <functional>
#include <string>
#include "engine/data/text.h"
#include "liveops/framework/draws.h"
#include "social/ranks/rank_view.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

// What the ranks of star contests win: something from each pool of their row. Those in no row win what the last ones
// do.
struct StarPrize {
  std::vector<ItemData> items;
  int32_t box = 0;  // its grade
};
// Once a run is over, it is drawn from that run's name: whoever looks into his box first finds the same when he opens
// it. Before that, with an empty name, each look gives another example.
template <class Row>
StarPrize DrawStarPrize(const std::vector<Row>& rows, int32_t rank, const std::string& run) {
  const auto found = RankRow(rows, rank);
  if (rows.empty()) return {};
  const Row& row = found ? *found : rows.back();
  engine::Random decided(
      std::hash<std::string>()(engine::Format("{0} {1} {2}", run, *GetStorage<StorageCommon>().playerId, rank)));
  return {DrawPools(row, run.empty() ? engine::Chance() : decided), GradeOfStarBox(row.BoxType)};
}
// run: the name of the one that is over, empty before
template <class Row>
RankLook StarLookOf(const std::vector<Row>& rows, std::string icon, std::function<std::string()> run) {
  RankLook look = RankLookOf(rows, std::move(icon), &GradeOfStarBox);
  look.rewards = [&rows, run = std::move(run)](int32_t rank) { return DrawStarPrize(rows, rank, run()).items; };
  return look;
}
