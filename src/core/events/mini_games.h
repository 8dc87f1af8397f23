#pragma once
#include "core/events.h"
#include "core/item_data.h"
#include "engine/scene/math.h"

namespace MiniCooking {
struct Item;
}

// Mini-games and stories.

struct EventAddMoney : GameEvent<"MiniCookingAddMoney"> {};

namespace EventName {
inline constexpr char MiniGameCoinRefresh[] = "MiniGameCoinRefresh";  // delivered immediately
}  // namespace EventName
