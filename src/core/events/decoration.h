#pragma once
#include "core/enums/decoration.h"
#include "core/events.h"
#include "engine/scene/math.h"

// The home world.

struct SelectItemEvent : GameEvent<"CHOOSE_ONE_BUILDING"> {
  int32_t nodeId = 0;
  int32_t itemId = 0;
};

struct HideNodeBuyEvent : GameEvent<"HIDE_NODE_BUY"> {};

struct IslandCoinScrollTextEvent : GameEvent<"IslandCoinScrollText"> {
  int32_t addNum = 0;
};

struct IslandCoinShowEvent : GameEvent<"IslandCoinShow"> {
  bool isShow = false;
  int32_t areaID = 0;
};

struct SelectNodeEvent : GameEvent<"SELECT_NODE"> {
  bool FocusOn = false;
  int32_t ItemId = 0;  // 0: none in particular
  bool FromFirstBuy = false;
};

struct ShowBubbleEvent : GameEvent<"SHOW_BUILD_POINT_ON_WORLD"> {
  bool IsShow = false;
};

struct LongPressArrowEvent : GameEvent<"SHOW_OR_HIDE_LONG_PRESS_ARROW"> {
  bool m_Show = false;
  engine::Vec2 m_PointPos;
};

struct CandyTreeNoticeEvent : GameEvent<"UPDATE_CANDY_NOTICE"> {};

struct DecoUIEvent : GameEvent<"WORLD_MAINUI_SWITCH"> {
  DecoUIStatus status = DecoUIStatus::Hide;
  bool fromLongPress = false;
};

namespace EventName {
inline constexpr char DECORATION_UNLOCK_BUILDING[] = "DECORATION_UNLOCK_BUILDING";  // carries itemId (int32_t)
inline constexpr char DecorationEnterFinish[] = "DecorationEnterFinish";
inline constexpr char FocusOnSuggestNode[] = "FocusOnSuggestNode";
inline constexpr char REMOVE_BUILDING_INFO[] = "REMOVE_BUILDING_INFO";
inline constexpr char SELECT_AREA_THEME_CELL[] = "SELECT_AREA_THEME_CELL";  // carries instanceId (int32_t)
inline constexpr char UNSELECT_NODE[] = "UNSELECT_NODE";
}  // namespace EventName
