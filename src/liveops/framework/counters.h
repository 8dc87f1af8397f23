#pragma once
#include <vector>
#include "config/game_config_manager.h"
#include "items/rewards.h"

// For what is granted before a show that the player may close: the counters behind it know at once.
inline void TellCounters(const std::vector<ItemData>& items) {
  for (auto& item : items)
    if (auto row = GameConfigManager::Instance()->GetItem(item.id)) CommonUtils::RefreshUIByAddReward(*row);
}
