#pragma once
#include <cstdint>
#include "core/item_types.h"
#include "engine/scene/node.h"

// The places on the screen to which earned items fly. Counters, buttons and events register theirs in their own files:
//   static const bool coins = RegisterFlyTarget({&CoinNum::GetTopView, ItemType::Coin});
enum FlyPlaces : uint8_t {
  kFlyHome = 1,   // most screens
  kFlyShop = 2,   // for purchases, also during a level
  kFlyGuild = 4,  // for a team's screens
};
struct FlyTarget {
  engine::Ref<engine::Node> (*find)();  // returns null while it isn't on the screen; then the next target is tried
  ItemType type = ItemType::None;       // None: for all items without a target of their own
  uint8_t places = kFlyHome | kFlyShop | kFlyGuild;
  int32_t order = 0;  // among targets of the same type; the lowest comes first
};
bool RegisterFlyTarget(FlyTarget target);
engine::Ref<engine::Node> FindFlyTarget(ItemType type, FlyPlaces place);
// Returns where items that the player brings home start to fly: at the target of their type, else at the level button,
// or in the middle of the screen if neither is visible.
engine::Ref<engine::Node> FindFlySource(ItemType type = ItemType::None);
// Ends the flights of items of this type, or all flights. Called when the screen with their target closes, because they
// would land on whatever is there instead.
void DropFlights(ItemType type = ItemType::None);
bool ItemsFly();  // true while any icon is flying
