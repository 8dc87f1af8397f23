#pragma once
#include <vector>
#include "core/item_data.h"
#include "core/services/analytics_service.h"

// What a mini-game level has won, until its player is home and sees it fly. One that waits longer, even over a restart,
// is paid all the same.
struct PendingReward {
  static void Put(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason);  // pays first what still waits
  static std::vector<ItemData> Pay();  // granted and forgotten in one save; what it was
  static bool Waits();
};
