#pragma once
#include "core/item_data.h"
#include "core/item_types.h"
#include "core/lobby_turn.h"
#include "core/services/analytics_service.h"
#include "engine/scene/node.h"

// How cells and reward windows treat items of a type. The feature that owns the type sets these functions from its own
// files:
//   static const bool cards = (ItemKindOf(ItemType::CardNormal).collect = &OpenCardWindow);
struct ItemKind {
  // Called when the player collects such an item in a reward window, instead of the flight to a counter. `flying` is a
  // copy of the cell, which then belongs to the function. A window that opens for the item gets the `turn`.
  void (*collect)(const ItemData& item, engine::Ref<engine::Node> flying, const BiUtil::ItemChangeReasonArgs& reason,
                  LobbyTurn turn) = nullptr;
  // Returns the item whose picture a cell shows, together with the type's own mark.
  int32_t (*shownItem)() = nullptr;
};
ItemKind& ItemKindOf(ItemType type);
