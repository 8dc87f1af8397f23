#pragma once
#include "core/events.h"

// Leaderboards.

struct LeaderBoardHideBubbleEvent : GameEvent<"LEADER_BOARD_HIDE_BUBBLE_BUTTONS"> {
  int64_t ShowId = 0;
};

struct LeaderBoardOpenGlobalUIEvent : GameEvent<"LEADER_BOARD_OPEN_GLOBAL_UI"> {};
struct LeaderBoardOpenLockUIEvent : GameEvent<"LEADER_BOARD_OPEN_LOCK_UI"> {};
struct LeaderBoardOpenNoNetUIEvent : GameEvent<"LEADER_BOARD_OPEN_NO_NET_UI"> {};
struct LeaderBoardOpenPopupEvent : GameEvent<"LEADER_BOARD_OPEN_POPUP_UI"> {};
struct LeaderBoardRefreshHallOfFameEvent : GameEvent<"LEADER_BOARD_REFRESH_HALL_OF_FAME"> {};

struct LeaderBoardRefreshRankListEvent : GameEvent<"LEADER_BOARD_REFRESH_RANK_LIST"> {
  std::string LeaderBoardId;
};

struct LeaderBoardRefreshRemainTimeEvent : GameEvent<"LEADER_BOARD_REFRESH_REMAIN_TIME"> {};

struct LeaderBoardUpdateSeasonKeyEvent : GameEvent<"LEADER_BOARD_UPDATE_SEASON_KEY"> {
  std::string CurrentSeasonKey;
  std::string LastSeasonKey;
  int64_t CurrentSeasonEndTimestamp = 0;
};
