#include "modes/match/difficulty/fillers.h"

#include <algorithm>

#include "config/t_match_config_manager.h"

using namespace engine;

void AddFillers(TMatch::Layout& layout, int32_t count, int32_t kinds, Random& chance) {
  std::vector<int32_t> pool, added;
  for (auto& row : Config::DynamicConfigManager::Instance()->TargetPoolList()) pool.push_back(row.MatchId);
  chance.Shuffle(pool);
  for (int32_t id : pool) {
    if (int32_t(added.size()) == kinds) break;
    auto knows = [&](auto& list) { return std::ranges::find(list, id) != list.end(); };
    if (!knows(layout.TargetItemId) && !knows(layout.NormalItemId) && !knows(added)) added.push_back(id);
  }
  if (added.empty()) return;
  std::vector<int32_t> counts(added.size());
  for (size_t i = 0; count > 0; ++i, count -= 3) counts[i % counts.size()] += 3;
  for (size_t i = 0; i < added.size(); ++i) {
    if (!counts[i]) continue;
    layout.NormalItemId.push_back(added[i]);
    layout.NormalItemCnt.push_back(counts[i]);
  }
}

void RemoveFillers(TMatch::Layout& layout, int32_t count) {
  auto& counts = layout.NormalItemCnt;
  auto& ids = layout.NormalItemId;
  while (count > 0 && !counts.empty()) {
    size_t least = counts.size() - 1;
    for (size_t i = counts.size(); i-- > 0;)
      if (counts[i] < counts[least]) least = i;
    const int32_t taken = std::min(counts[least], count);
    count -= std::max(taken, 1);
    counts[least] -= taken;
    if (counts[least] > 0) break;
    counts.erase(counts.begin() + long(least));
    if (least < ids.size()) ids.erase(ids.begin() + long(least));
  }
}

void MergeFillers(TMatch::Layout& layout, int32_t groups) {
  constexpr int32_t kKept = 4;
  auto& counts = layout.NormalItemCnt;
  auto& ids = layout.NormalItemId;
  groups = std::min(groups, int32_t(std::min(ids.size(), counts.size())) - kKept);
  int32_t freed = 0;
  for (; groups > 0; --groups) {
    auto least = std::ranges::min_element(counts);
    freed += *least;
    ids.erase(ids.begin() + (least - counts.begin()));
    counts.erase(least);
  }
  for (size_t i = 0; freed > 0; ++i, freed -= 3) counts[i % counts.size()] += std::min(freed, 3);
}
