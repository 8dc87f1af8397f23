#pragma once
#include "config/player_level_groups.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"

// The player's progress through the main levels of the triple match, which unlocks features, and counts of how often
// they play and win.
class TMatchModel : public GlobalSystem<TMatchModel>, public IInitable {
 public:
  void Init() override;

  static int32_t GetMainLevel();                  // the level to play next, from 1
  int32_t CurLevelEnterTimes = 0;                 // number of tries that the last won level took
  static int32_t Tries();                         // tries at the level played last, won or not
  void CheckEnterTimesData();                     // on a new day, today's counts become yesterday's
  void MainLevelFinish();                         // records a win and unlocks the next level
  bool TryToAutoShowPrepareView(LobbyTurn turn);  // offers the next level right after a win
  void CloseAutoShowPrepareView();                // the player declined; pause these offers

 private:
  void OnEnterGame();
  void CheckShowFreePorpLevel();
  void AddFirstPassRecord();
  PlayerLevelGroups groups_;
};

// Returns true while the player is at home after winning a main level. May also be true after a festival or special
// level, because it only checks that the next main level has no tries yet.
bool IsJustWinInTMatch();
