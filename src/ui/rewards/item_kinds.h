#pragma once
#include "core/item_data.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "engine/scene/node.h"

// What cells and reward windows ask a feature about items of its own kind. It fills in what it knows, from its own
// files:   static const bool cards = (ItemKindOf(ItemType::CardNormal).collect = &OpenCardWindow);
struct ItemKind {
  // Takes over when the player collects one in a reward window, in place of the flight to a counter. The node is a copy
  // of the cell; it is the function's own from here on.
  void (*collect)(const ItemData& item, engine::Ref<engine::Node> flying,
                  const BiUtil::ItemChangeReasonArgs& reason) = nullptr;
  // The item that a cell shows behind the kind's own mark.
  int32_t (*shownItem)() = nullptr;
};
ItemKind& ItemKindOf(ItemType type);
