#pragma once
#include <cstdint>

// The lobby and its pages.

enum class UILobbyNavigationBarViewUIType : int32_t {
  Shop,
  Energy,  // lives bank
  Main,    // triple-match page
  Team,
  Rank,
  ScrewGameMain,  // screw page; only in the mixed lobby
};

enum class MixGamePlayType : int32_t {
  TMatch = 1,
  ScrewGame = 2,
};

enum class UIMixLobbyMainViewBaseButtonGroupSide : int32_t { Left, Right };

enum class UIMixLobbyMainViewBaseButtonGroupType : int32_t {
  TMLeft = 1,
  TMRight = 2,
  ScrewLeft = 3,
  ScrewRight = 4,
};

enum class LevelStatus : int32_t { Lock, UnLock, Passed };

enum class MapTabShowState : int32_t { Hide, Expansion, PullBack };

enum class OpenLevelUIEventTab : int32_t { Level, Food, Cooker, Upgrade, ExtraMode };

enum class AnimationPlayState : int32_t { None, Small, Big };

enum class LoadingType : int32_t {
  Decoration,
};

enum class LoadingTransitionControllerStatus : int32_t { Showing, Loading, Hiding };

enum class LoadingTransitionControllerUIType : int32_t { Normal, SpringDay, SummerDay, World2 };

enum class UIPortraitSetViewTabType : int32_t { Avatar, Frame, Badge };

enum class AvatarModelUnLockType : int32_t {
  None,
  DefaultUnLock,  // owned from the start
  Level,          // unlocked at a main level
  Reward,
  Limit,       // owned until an end time
  LittleGame,  // won in mini-games
  Purchase,
};

namespace MailBack {
enum class EBackRewardState : int32_t { NoReward, HaveReward, Claimed };
}

enum class MailBackControllerESubscriptState : int32_t {
  Unsubscripted,
  NeedPop,      // the bind popup is due
  Poped,        // it was shown
  Cliamed,      // the reward was granted
  Subscripted,  // address bound, reward not claimed
};

namespace BackOnce {
enum class EBackRewardState : int32_t { NoReward, HaveReward, Claimed };
}
