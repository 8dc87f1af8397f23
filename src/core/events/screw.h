#pragma once
#include "core/events.h"
#include "core/lobby_turn.h"
#include "core/played_level.h"
#include "engine/object/callback.h"

// The screw puzzle.

struct EventEnterScrewGame : GameEvent<"ENTER_SCREW_GAME"> {
  PlayedLevel level;
};

struct EventExitScrewGame : GameEvent<"EXIT_SCREW_GAME"> {  // live events get OnLevelLeft instead
  PlayedLevel level;
  bool won = false;
};

struct EventBuyScrewGoldenPassSuccess : GameEvent<"SCREW_BUY_GOLDEN_PASS_SUCCESS"> {};
struct EventClaimedScrewGoldenPassReward : GameEvent<"SCREW_CLAIM_GOLDEN_PASS_REWARD"> {};

struct EventScrewResultOtherExecute : GameEvent<"SCREW_GAME_OTHER_REWARD_SETTLE"> {
  LobbyTurn turn;  // kept by listeners while they show progress
};

struct EventScrewGameUseBoost : GameEvent<"SCREW_GAME_USE_BOOST"> {};

// Raised when everything that the win brings is booked, before any window opens.
struct EventScrewGameWin : GameEvent<"SCREW_GAME_WIN"> {
  PlayedLevel level;
};

struct EventUpdateSealSpeedRaceRank : GameEvent<"SCREW_UPDATE_SEAL_SPEED_RACE_RANK"> {};

struct EventScrewWeeklyChallengeAddCollectCnt : GameEvent<"SCREW_WEEKLY_REWARD_CLAIM"> {
  int32_t Cnt = 0;
  engine::Callback<void(bool)> Callback;
};

namespace EventName {
inline constexpr char RefreshScrewOnePlusOneGiftPack[] = "RefreshScrewOnePlusOneGiftPack";  // delivered immediately
inline constexpr char SCREW_LEVEL_CHEST_PROGRESS_UPDATED[] = "SCREW_LEVEL_CHEST_PROGRESS_UPDATED";
inline constexpr char ScrewActivityWaveDuelUpdate[] = "ScrewActivityWaveDuelUpdate";
inline constexpr char ScrewBonusAdStateChange[] = "ScrewBonusAdStateChange";
inline constexpr char ScrewBuyReviveGiftPackSuccess[] = "ScrewBuyReviveGiftPackSuccess";
}  // namespace EventName
