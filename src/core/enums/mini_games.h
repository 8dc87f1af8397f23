#pragma once
#include <cstdint>

// Mini-games besides the levels.

enum class ELittleGameType : int32_t {
  None,
  Asmr,  // touch-interaction game
  OneLine,
  FindFriend,  // hidden objects
  Pipe,
  LineDianDian,  // connect the dots
  MakeUp,
  MiniCooking,
  Plot,  // story chapters
};

enum class ELittleGameTabType : int32_t { None, Normal, Vip };

enum class LevelCellState : int32_t { Normal, Actvie, Finished };

enum class OneLineGameDrawState : uint8_t {
  NotDraw,
  Drawing,
  Drawn,
};

enum class FindFriendTargetResult : int32_t {
  NonTarget,
  FoundNewTarget,
  AlreadyFoundTarget,
};

enum class ConnectorType : int32_t { Normal, Start, End };

enum class FLGActionType : int32_t {
  Click = 1,
  Drag = 2,
  Swipe_Single = 3,
  Swipe_Double = 4,
  LongPress_Double = 5,
};

enum class FLGHintType : int32_t { None, Once, Loop };

enum class AsmrTypes : int32_t {
  Click = 1,
  Drag = 2,
  Swipe_Single = 3,
  Swipe_Double = 4,
  LongPress_Double = 5,
  Erase = 6,
  Paint = 7,
};

enum class AsmrHintType : int32_t { None, Once, Loop };

enum class AsmrStepOrderType : int32_t {
  None,        // all unfinished steps are active
  FixedOrder,  // only the current step is active
  MixedOrder,  // a step is active once the steps that it requires are done
};

enum class UIAsmrGroupCellState : int32_t { Normal, Actvie, Finished };

namespace Plot {
enum class ChapterType : int32_t {
  New = 1,  // short story
  Normal = 2,
};

enum class LevelType : int32_t {
  ASRM = 1,    // interactive scene
  STORY = 2,   // choice of three pictures
  Direct = 3,  // plays to its end, which counts as a win
};
}  // namespace Plot

enum class PlotCommonStatus : int32_t { Lock, Processing, Finished };

enum class PlotLockReason : int32_t {
  None,
  NotFinishPre,  // the previous chapter is unfinished
  NotReachMainLevel,
};

namespace MiniCooking {
enum class AudioId : int32_t {
  None,
  ItemFinish,  // an item was sold
  SuccessWindow,
  UnlockOrUpdateDevice,  // an upgrade was bought; plays together with UnlockOrUpdateTableDevice
  UnlockOrUpdateTableDevice,
};
}

namespace CommonRes {
enum class AssetState : int32_t { UnDownload, Downloading, Downloaded };
}
