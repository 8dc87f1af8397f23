#pragma once
#include "core/events.h"
#include "core/lobby_turn.h"
#include "core/played_level.h"
#include "engine/object/callback.h"

// The screw puzzle.

struct EventEnterScrewGame : GameEvent<"ENTER_SCREW_GAME"> {
  PlayedLevel level;
};

struct EventExitScrewGame : GameEvent<"EXIT_SCREW_GAME"> {
  PlayedLevel level;
  bool won = false;
};

struct EventBuyScrewGoldenPassSuccess : GameEvent<"SCREW_BUY_GOLDEN_PASS_SUCCESS"> {};
struct EventClaimedScrewGoldenPassReward : GameEvent<"SCREW_CLAIM_GOLDEN_PASS_REWARD"> {};

struct EventScrewResultOtherExecute : GameEvent<"SCREW_GAME_OTHER_REWARD_SETTLE"> {
  LobbyTurn turn;                    // held by whoever shows his progress
  bool* needPlayAddSound = nullptr;  // true: something was gained
};

struct EventScrewGameUseBoost : GameEvent<"SCREW_GAME_USE_BOOST"> {};

// All that the win brings is booked; no window is open yet.
struct EventScrewGameWin : GameEvent<"SCREW_GAME_WIN"> {
  PlayedLevel level;
};

struct EventUpdateSealSpeedRaceRank : GameEvent<"SCREW_UPDATE_SEAL_SPEED_RACE_RANK"> {};

struct ScrewWeeklyChallengeAddCollectCntEvent : GameEvent<"SCREW_WEEKLY_CHALLENGE_ADD_COLLECT"> {
  int32_t Cnt = 0;
};

struct EventScrewWeeklyChallengeAddCollectCnt : GameEvent<"SCREW_WEEKLY_REWARD_CLAIM"> {
  int32_t Cnt = 0;
  engine::Callback<void(bool)> Callback;
};

struct EventScrewWinStreak60ChangeLevel : GameEvent<"SCREW_WIN_STREAK_60_CHANGE_LEVEL"> {};

namespace EventName {
inline constexpr char BuyScrewTripleGiftPackSuccess[] = "BuyScrewTripleGiftPackSuccess";
inline constexpr char RefreshScrewEndlessGiftPack[] = "RefreshScrewEndlessGiftPack";
inline constexpr char RefreshScrewOnePlusOneGiftPack[] = "RefreshScrewOnePlusOneGiftPack";  // delivered at once
inline constexpr char SCREW_LEVEL_CHEST_PROGRESS_UPDATED[] = "SCREW_LEVEL_CHEST_PROGRESS_UPDATED";
inline constexpr char SCREW_REFRESH_GOLDEN_PASS_ENTRANCE_CLAIMED_STATUS[] =
    "SCREW_REFRESH_GOLDEN_PASS_ENTRANCE_CLAIMED_STATUS";
inline constexpr char SCREW_REFRESH_WIN_STREAK[] = "SCREW_REFRESH_WIN_STREAK";
inline constexpr char SCREW_WEEKLY_CHALLENGE_STATE_RESET[] = "SCREW_WEEKLY_CHALLENGE_STATE_RESET";
inline constexpr char ScrewActivityWaveDuelShowFirstTip[] = "ScrewActivityWaveDuelShowFirstTip";
inline constexpr char ScrewActivityWaveDuelUpdate[] = "ScrewActivityWaveDuelUpdate";
inline constexpr char ScrewBonusAdStateChange[] = "ScrewBonusAdStateChange";
inline constexpr char ScrewBuyReviveGiftPackSuccess[] = "ScrewBuyReviveGiftPackSuccess";
inline constexpr char ScrewLuckSpinAdStateChanged[] = "ScrewLuckSpinAdStateChanged";
}  // namespace EventName
