#pragma once
#include <memory>
#include "core/enums/match.h"
#include "core/lobby_turn.h"

class TMatchLevelData;

// What a won level brings, raised as "TMatchResultExecute" in three pieces, each exactly once. The weekly challenge and
// all that events count belong to the win: they are booked in its own save, while the events are known. The stars are
// paid at home, where the player sees them fly.
struct LevelResult {
  static void Settle();  // what an earlier win still owes; before the main level rises
  static void Put(const std::shared_ptr<const TMatchLevelData>& won);
  static std::shared_ptr<TMatchLevelData> Waiting();  // none: there is nothing to book
  // Its listeners book in this very step and hold the turn while they show it. False: this piece was booked before.
  static bool Execute(TMatchResultExecuteType piece, LobbyTurn turn = {});

  // Until the stars have flown the lobby's buttons stay as the player knows them; then all of them move together.
  static bool Unseen();
  static void Show();
};
