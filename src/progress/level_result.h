#pragma once
#include <memory>
#include "core/enums/match.h"
#include "core/lobby_turn.h"

class TMatchLevelData;

// What a won level brings is booked when its player is home, where he sees it: the stars, the weekly challenge, then
// all else. Each piece exactly once, also after a restart.
struct LevelResult {
  static void Put(std::shared_ptr<TMatchLevelData> won);  // an earlier one that still waits is booked first
  static std::shared_ptr<TMatchLevelData> Waiting();      // none: there is nothing to book
  // Raises "TMatchResultExecute", whose listeners book in this very step and hold the turn while they show it. False:
  // this piece was booked before.
  static bool Execute(TMatchResultExecuteType piece, LobbyTurn turn = {});
};
