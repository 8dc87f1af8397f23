#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The crazy box.

// Configs/CrazyBox/round: played in this order, again and again.
struct Round {
  int32_t Id = 0;
  int32_t TaskPool = 0;            // a CrazyBox.TaskPool
  std::vector<int32_t> RewardIds;  // one is drawn
  std::vector<int32_t> Weight;
};

namespace CrazyBox {
// Configs/CrazyBox/taskpool
struct TaskPool {
  int32_t Id = 0;
  std::vector<int32_t> TaskIds;  // GameTask.Task; one is drawn
  std::vector<int32_t> TaskWeight;
};

// Configs/CrazyBox/reward
struct Reward {
  int32_t Id = 0;
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
  std::string Color;  // yellow, blue, green or purple
};
}  // namespace CrazyBox
