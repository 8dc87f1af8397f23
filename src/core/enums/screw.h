#pragma once
#include <cstdint>

// The screw puzzle.

enum class ScrewGameState : int32_t {
  None,  // no level runs
  InProgress,
  InUseBooster,  // the hammer is in use: a tap strikes a board instead of moving a screw
  Win,
  Fail,
};

enum class ColorType : int8_t { Green, Cyan, Yellow, Blue, Lilac, Red, Pink, Purple, Orange, Grey };

enum class ScrewShape : int8_t { Phillips, Star, Diamond, Triangle };

enum class ScrewBlocker : uint8_t {
  NONE,
  ConnectBlocker,
  IceBlocker,
  ShutterBlocker,
  BombBlocker,
  LockBlocker,
  TieBlocker
};

enum class BoosterType : uint8_t {
  None,
  ExtraSlot,
  BreakBody,  // hammer
  TwoTask,
};

enum class GameFeatureType : int32_t {
  None,
  StarShape,
  TriangleShape,
  DiamondShape,
  BombBlocker,
  ConnectBlocker,
  IceBlocker,
  LockBlocker,
  ShutterBlocker,
  TieBlocker
};

enum class LevelFailReason : int32_t {
  None,
  Exit,
  CollectableArea,  // collect area is full
  Timer,
  IceFailed,
  ConnectFailed,
  ShutterFailed,
  BombFailed,
  LockFailed,
  TieFailed,
};

// LogicEvent and ExecuteOrder are unused: the rules and the board communicate through engine::Event members instead.

enum class LogicEvent : int32_t {
  ShowHardLevel,
  EnterLevel,
  PreMove,
  PrePairMove,
  PostMove,
  PostPairMove,
  BlockCheckFail,
  ExitLevel,
  TimeOut,
  DebugWin,
  CheckTask,
  ActionFinish,
  EnterBreakPanel,
  ExitBreakPanel,
  TwoTaskEnd,
  RefreshExtraSlot,
  RefreshTaskStatus,
  RefreshBooster
};

namespace ExecuteOrder {
inline constexpr int32_t MemberHandlerOrder = 0;  // lower runs first
inline constexpr int32_t GuideHandlerExecuteOrder = 5;
inline constexpr int32_t BoosterHandlerOrder = 10;
inline constexpr int32_t LevelTaskHandler = 15;
inline constexpr int32_t LevelStateHandler = 20;
inline constexpr int32_t GameTimerHandler = 30;
}  // namespace ExecuteOrder

enum class ColorReceiverType : int32_t {
  Panel,
  PanelShadow,
  Module,  // task box
};

enum class EMoveDirection : int32_t { Up, Down };

enum class ScrewGameShopPageType : int32_t {
  None = -1,
  Energy = 0,
  Coin = 1,
  TmDiamond = 2,  // triple-match page
};

enum class ScrewGameIAPModelScrewStoreType : int32_t {
  Screw = 1,  // screw shop page
  TM = 2,     // triple-match shop page
};

enum class ScrewWeeklyChallengeGateViewStateType : int32_t { Lock, UnOpen, Play, Finish };

enum class ActivityScrewWaveDuelModelWaveDuelState : int32_t { Lock, Wait, Challenge, Reward, End };

enum class UIScrewAdBonusPointViewViewState : int32_t { Normal, Active, Received };
