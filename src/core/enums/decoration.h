#pragma once
#include <cstdint>

// The home world: what stands there, what moves, and its screens.

enum class DecoWorldStatus : int32_t { Lock, Unlock };

enum class DecoAreaStatus : int32_t {
  Lock,
  Unlock,
  MaskRemove,  // clouds are gone
  Complete,
};

enum class DecoStageStatus : int32_t { Lock, Unlock, Finished };

enum class DecoNodeStatus : int32_t {
  Lock,
  Unlock,
  Owned,  // bought, no item placed yet
  Finish,
};

enum class DecoNodeType : int32_t {
  ChangeDirect,    // buying finishes it
  SelectRequired,  // an item must be placed
};

enum class DecoItemStatus : int32_t { Lock, Unlock, Owned };

enum class BubbleArea : int32_t {
  LeftTop = 1,  // there is no 0
  RightTop = 2,
  LeftBottom = 3,
  RightBottom = 4,
};

enum class BubbleButtonControllerBubbleIconType : int32_t {
  Build = 1,
  Clean = 2,
  Maintain = 3,
  Dismantle = 4,
  ADBuild = 5,
};

enum class DecorationSelectPopupOpenSource : int32_t {
  Lobby = 1,        // there is no 0
  GoldenPass = 2,   // buy popup over the main popup
  GoldenPass2 = 3,  // buy popup alone
  DecorationGiftPack = 4,
};

enum class DecorationSelectPopupViewMode : int32_t {
  Area,
  Activity,
  AreaItem,
  ActivityItem,
  ActivityItemPro,
  ActivityItemNode
};

enum class UiDecorationDirectoryNoticeControllerOpenSource : int32_t { ButtonClick, LongPress };

enum class UiDecorationDirectoryNoticeControllerViewMode : int32_t {
  Area,
  Item,
  AreaStage,
  FestivalTheme,
  FestivalItem
};

enum class ItemSourceType : int32_t {
  Default,
  Activity,  // of a live event
  ModelReward,
  CookingReward,
};
