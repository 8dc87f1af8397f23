#pragma once
#include <string>
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// Effects that last for some time: unlimited lightning or clock boosters, and more of the weekly challenge's items.
class UnlimitItemModel : public GlobalSystem<UnlimitItemModel> {
 public:
  int64_t UnlimitedItemLeftTime(ItemType type) const;  // ms
  bool IsUnlimitedItem(ItemType type) const { return UnlimitedItemLeftTime(type) > 0; }
  void AddUnlimitedItemTime(ItemType type, int64_t ms, const BiUtil::ItemChangeReasonArgs& args);
  std::string ParseRewardNumText(ItemType type) const;  // the time left, as text for a badge
};
