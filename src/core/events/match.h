#pragma once
#include <memory>
#include <string>
#include "core/enums/match.h"
#include "core/events.h"
#include "core/lobby_turn.h"
#include "engine/object/object.h"

class TMatchLevelData;

// The triple match.

struct TMatchAddGameItemHandleEvent : GameEvent<"TMATCH_ADD_GAME_ITEM"> {
  int32_t id = 0;
  int32_t cnt = 0;
  std::any source;  // the object that raised the event
};

// Raised when a level of the festival ends, while its data can still be read, because the festival sends its own
// statistics. Delivered immediately.
struct TMatchActivityResultEvent : GameEvent<"TMATCH_ACTIVITY_RESULT"> {
  std::string result;
};

struct TMatchGameTimePauseEvent : GameEvent<"TMATCH_GAME_TIME_PAUSE"> {
  std::string name;  // identifies who pauses
  bool pause = false;
};

struct TMatchTripleEvent : GameEvent<"TMATCH_GAME_TRIPLE"> {
  int32_t id = 0;
  int32_t deltaCnt = 0;
};

struct TMatchTripleBoostHandleEvent : GameEvent<"TMATCH_GAME_TRIPLE_BOOST_HANDLE"> {
  int32_t id = 0;
  int32_t cnt = 0;
};

struct TMatchNeedCollectGameItemEvent : GameEvent<"TMATCH_NEED_COLLECT_GAME_ITEM"> {
  int32_t itemId = 0;
};

struct TMatchNeedCollectItemEvent : GameEvent<"TMATCH_NEED_COLLECT_ITEM"> {
  int32_t itemId = 0;
};

struct TMatchReviveEvent : GameEvent<"TMATCH_GAME_REVIVE"> {
  int32_t reason = 0;  // 1: out of time, 2: the bar is full
};

// Raised three times for each won main level, to grant what the level itself brings: stars, chests, points for the
// team. WeeklyChallenge and Last come with the win, Star when the player is back home. Delivered immediately, so that
// everything that listeners book is saved in the same step. A listener that shows something keeps a copy of `turn`
// until it is done.
struct TMatchResultExecuteEvent : GameEvent<"TMatchResultExecute"> {
  std::shared_ptr<const TMatchLevelData> LevelData;
  TMatchResultExecuteType ExecuteType = TMatchResultExecuteType::Star;
  LobbyTurn turn;
};

// A won level is announced by LevelMoments::Win, in this order, and in the same save:
//   TMATCH_GAME_WIN, for a special level TMATCH_GAME_WIN_ACTIVITY: for whatever counts wins, such as tasks
//   TMatchResultExecuteEvent: for what the level itself brings
//   LiveEvent::OnLevelWon: for live events, which also hear of screw levels
// TMATCH_GAME_FINISH follows when the level's end is shown, after a loss, too.
namespace EventName {
inline constexpr char BackFromTMatch[] = "BackFromTMatch";
inline constexpr char SpecialLevelRefresh[] = "SpecialLevelRefresh";
inline constexpr char TMATCH_GAME_CREATE[] = "TMATCH_GAME_CREATE";
inline constexpr char TMATCH_GAME_CREATE_ACTIVITY[] = "TMATCH_GAME_CREATE_ACTIVITY";
inline constexpr char TMATCH_GAME_ENTER[] = "TMATCH_GAME_ENTER";
inline constexpr char TMATCH_GAME_ENTER_ACTIVITY[] = "TMATCH_GAME_ENTER_ACTIVITY";
inline constexpr char TMATCH_GAME_EXIT[] = "TMATCH_GAME_EXIT";
inline constexpr char TMATCH_GAME_FAIL[] = "TMATCH_GAME_FAIL";
inline constexpr char TMATCH_GAME_FAIL_ACTIVITY[] = "TMATCH_GAME_FAIL_ACTIVITY";  // alone: used through kinds.cpp
inline constexpr char TMATCH_GAME_FINISH[] = "TMATCH_GAME_FINISH";
inline constexpr char TMATCH_GAME_START[] = "TMATCH_GAME_START";
inline constexpr char TMATCH_GAME_START_ACTIVITY[] = "TMATCH_GAME_START_ACTIVITY";
inline constexpr char TMATCH_GAME_TARGET_FINISH[] = "TMATCH_GAME_TARGET_FINISH";
inline constexpr char TMATCH_GAME_TIMEOUT[] = "TMATCH_GAME_TIMEOUT";
inline constexpr char TMATCH_GAME_TRY_AGAIN[] = "TMATCH_GAME_TRY_AGAIN";
inline constexpr char TMATCH_GAME_WIN[] = "TMATCH_GAME_WIN";
inline constexpr char TMATCH_GAME_WIN_ACTIVITY[] = "TMATCH_GAME_WIN_ACTIVITY";
inline constexpr char TMATCH_LOW_SPACE_TIP[] = "TMATCH_LOW_SPACE_TIP";
}  // namespace EventName
