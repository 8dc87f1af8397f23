#include "progress/match_param.h"

#include <algorithm>

std::vector<ComboData> StagesOf(const Combo& combo, bool useRight) {
  std::vector<ComboData> stages;
  const size_t count = std::min({combo.Cnt.size(), combo.Cd.size(), combo.RewardId.size(), combo.RewardCnt.size()});
  for (size_t i = 0; i < count; ++i)
    stages.push_back({int32_t(i), combo.Cnt[i], combo.Cd[i], combo.RewardId[i], combo.RewardCnt[i], useRight});
  return stages;
}
