#pragma once
#include <cstdint>
#include "core/item_types.h"
#include "engine/scene/node.h"

// Where on the screen items go that the player earns. Counters, buttons and events hang themselves on this list from
// their own files:
//   static const bool coins = RegisterFlyTarget({&CoinNum::GetTopView, ItemType::Coin});
enum FlyPlaces : uint8_t {
  kFlyHome = 1,   // most screens
  kFlyShop = 2,   // bought in a shop, or won in a level
  kFlyGuild = 4,  // won in a team's screens
};
struct FlyTarget {
  engine::Ref<engine::Node> (*find)();  // none while it isn't on the screen: the next one is asked
  ItemType type = ItemType::None;       // none: for all that have no place of their own
  uint8_t places = kFlyHome | kFlyShop | kFlyGuild;
  int32_t order = 0;  // among those of its type, the lowest first
};
bool RegisterFlyTarget(FlyTarget target);
engine::Ref<engine::Node> FindFlyTarget(ItemType type, FlyPlaces place);
// Where things come from that the player brings home: the place of that type, else the level button. Without one in
// sight the middle of the screen.
engine::Ref<engine::Node> FindFlySource(ItemType type = ItemType::None);
// For a window that closes over its target: what still flies there would land on whatever lies below.
void DropFlights(ItemType type);
bool ItemsFly();  // to any target
