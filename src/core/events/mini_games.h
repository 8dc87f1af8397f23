#pragma once
#include "core/events.h"
#include "core/item_data.h"
#include "engine/scene/math.h"

namespace MiniCooking {
struct Item;
}

// Mini-games and stories.

struct PlotAsmrGroupChange : GameEvent<"AsmrGroupChange"> {
  int32_t current = 0;
  int32_t total = 0;
};

struct PlotAsmrStepChange : GameEvent<"AsmrStepChange"> {
  int32_t groupIndex = 0;
  int32_t stepCount = 0;
  int32_t total = 0;
  int32_t groupCount = 0;
};

struct PlotEnterASMRLevel : GameEvent<"EnterASMRLevel"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct PlotEnterLevel : GameEvent<"EnterLevel"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct FindFriendCompleteEvent : GameEvent<"FindFriendComplete"> {};

struct FLGResultExecuteEvent : GameEvent<"FLGResultExecute"> {
  std::vector<ItemData> flgData;
};

struct LineDianDianGameFailedEvent : GameEvent<"LineDianDianFailed"> {
  engine::Vec3 ColliderPoint;
};

struct LineDianDianGuideLineUpdatePosEvent : GameEvent<"LineDianDianGuideLineUpdatePos"> {
  engine::Vec3 WorldPos;
};

struct LineDianDianLineGroupOkEvent : GameEvent<"LineDianDianLineGroupOk"> {
  int32_t GroupIdx = 0;
};

struct LineDianDianLineGroupRemoveEvent : GameEvent<"LineDianDianLineGroupRemove"> {
  int32_t GroupIdx = 0;
};

struct MakeoverResultExecuteEvent : GameEvent<"MakeoverResultExecute"> {
  std::vector<ItemData> makeoverData;
};

struct EventAddMoney : GameEvent<"MiniCookingAddMoney"> {};

struct EventBuyUpgrade : GameEvent<"MiniCookingBuyUpgrade"> {
  int32_t UpgradeId = 0;
  int32_t UpgradeLv = 0;
};

struct MiniCookingBuyUpgradeNotMoney : GameEvent<"MiniCookingBuyUpgradeNotMoney"> {};

struct EventFinishItem : GameEvent<"MiniCookingFinishItem"> {
  const MiniCooking::Item* Item = nullptr;
};

struct EventFinishTask : GameEvent<"MiniCookingFinishTask"> {};

struct EventProcessItem : GameEvent<"MiniCookingProcessItem"> {
  int32_t DeviceIndex = 0;
  const MiniCooking::Item* Item = nullptr;
};

struct EventTaskProgressChange : GameEvent<"MiniCookingTaskProgressChange"> {};

struct EventUnlockNewProductPosition : GameEvent<"MiniCookingUnlockNewProductPosition"> {
  int32_t PositionIndex = 0;
};

struct PlotSelectionClicked : GameEvent<"SelectionClicked"> {
  int32_t selectionIndex = 0;
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct PlotStoryDirectFinish : GameEvent<"StoryDirectFinish"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

namespace EventName {
inline constexpr char JOB_COMPLETE[] = "JOB_COMPLETE";
inline constexpr char LineDianDianGuideState[] = "LineDianDianGuideState";  // carries hintDrawing (int32_t)
inline constexpr char LineDianDianSuccess[] = "LineDianDianSuccess";
inline constexpr char MiniGameCoinRefresh[] = "MiniGameCoinRefresh";  // delivered at once
inline constexpr char SpecialHandleChapter2[] = "SpecialHandleChapter2";
inline constexpr char SpecialHandleFinishChapter2[] = "SpecialHandleFinishChapter2";
inline constexpr char StoryFinished[] = "StoryFinished";
}  // namespace EventName
