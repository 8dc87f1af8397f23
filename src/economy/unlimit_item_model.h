#pragma once
#include <string>
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// Boosters that can be used without limit for some time: lightning, clock and the weekly challenge's.
class UnlimitItemModel : public GlobalSystem<UnlimitItemModel> {
 public:
  int64_t UnlimitedItemLeftTime(ItemType type) const;  // ms
  bool IsUnlimitedItem(ItemType type) const { return UnlimitedItemLeftTime(type) > 0; }
  void AddUnlimitedItemTime(ItemType type, int64_t ms, const BiUtil::ItemChangeReasonArgs& args);
  std::string ParseRewardNumText(ItemType type) const;  // the time left, as text for a badge
};
