#include "config/rewards.h"

#include <cstddef>

std::vector<ItemData> Rewards(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
  std::vector<ItemData> rewards;
  if (ids.size() != counts.size()) return rewards;
  for (size_t i = 0; i < ids.size(); ++i) rewards.push_back({ids[i], counts[i]});
  return rewards;
}
