#pragma once
#include "core/events.h"

// The home world.

struct SelectItemEvent : GameEvent<"CHOOSE_ONE_BUILDING"> {
  int32_t nodeId = 0;
  int32_t itemId = 0;
};

struct IslandCoinShowEvent : GameEvent<"IslandCoinShow"> {
  bool isShow = false;
  int32_t areaID = 0;
};

namespace EventName {
inline constexpr char DECORATION_UNLOCK_BUILDING[] = "DECORATION_UNLOCK_BUILDING";  // carries itemId (int32_t)
inline constexpr char DecorationEnterFinish[] = "DecorationEnterFinish";
inline constexpr char REMOVE_BUILDING_INFO[] = "REMOVE_BUILDING_INFO";  // alone: closes a panel that nothing opens yet
}  // namespace EventName
