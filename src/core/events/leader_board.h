/*
 * Carries both season keys together, so that listeners can compare them.
 */
#pragma once
#include "core/events.h"

struct LeaderBoardUpdateSeasonKeyEvent : GameEvent<"LEADER_BOARD_UPDATE_SEASON_KEY"> {
  std::string CurrentSeasonKey;
  std::string LastSeasonKey;
  int64_t CurrentSeasonEndTimestamp = 0;
};
