#pragma once
#include <string>
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// Boosters that may be used as often as one likes for a while, by ItemType: lightning, clock, the weekly challenge's.
class UnlimitItemModel : public GlobalSystem<UnlimitItemModel> {
 public:
  int64_t UnlimitedItemLeftTime(ItemType type) const;  // ms
  bool IsUnlimitedItem(ItemType type) const { return UnlimitedItemLeftTime(type) > 0; }
  void AddUnlimitedItemTime(ItemType type, int64_t ms, const BiUtil::ItemChangeReasonArgs& args);
  std::string ParseRewardNumText(ItemType type) const;  // what is left, for a badge
};
