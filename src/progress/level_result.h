#pragma once
#include <memory>
#include "core/enums/match.h"
#include "core/lobby_turn.h"

class TMatchLevelData;

// The rewards of a won level. Three events "TMatchResultExecute" announce them, one for each piece and exactly once.
// The pieces WeeklyChallenge and Last (everything else) are granted in the same save as the win, because the running
// events are known then. The piece Star is paid at home, where the player sees the stars fly.
struct LevelResult {
  static void Settle();  // pays what an earlier win still owes; call it before the main level rises
  static void Put(const std::shared_ptr<const TMatchLevelData>& won);
  static std::shared_ptr<TMatchLevelData> Waiting();  // null if nothing is owed
  // Pays one piece. Listeners must grant it before they return, and hold `turn` while they show it. Returns false if
  // the piece isn't owed.
  static bool Execute(TMatchResultExecuteType piece, LobbyTurn turn = {});

  // While IsUnseen() is true, the lobby's buttons keep showing the state before the win. UpdateButtons() then updates
  // all buttons together, as soon as the player is home and can see what they have gained.
  static bool IsUnseen();
  static void UpdateButtons();
};
