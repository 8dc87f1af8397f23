#pragma once
#include <vector>
#include "core/item_data.h"
#include "core/services/analytics_service.h"

// The reward of a mini-game level, saved until the player is home and sees it fly. It is paid even if the game was
// restarted in between.
struct PendingReward {
  static void Put(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason);  // first pays an older reward
  static std::vector<ItemData> Pay();  // grants and removes the reward in one save, and returns it
  static bool Waits();
};
