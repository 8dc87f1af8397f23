#pragma once
#include <cstdint>

// The home world: its buildings and screens.

enum class DecoWorldStatus : int32_t { Lock, Unlock };

enum class DecoAreaStatus : int32_t {
  Lock,
  Unlock,
  MaskRemove,  // the clouds over it are gone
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
  ChangeDirect,    // buying it finishes it
  SelectRequired,  // an item must be placed
};

enum class DecoItemStatus : int32_t { Lock, Unlock, Owned };

enum class BubbleArea : int32_t {
  LeftTop = 1,  // 0 is unused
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
  Lobby = 1,        // 0 is unused
  GoldenPass = 2,   // closing the popup leads back to the pass and, until that is bought, to its buy popup
  GoldenPass2 = 3,  // leads back only to the buy popup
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
  Activity,  // from a live event
  ModelReward,
  CookingReward,
};
