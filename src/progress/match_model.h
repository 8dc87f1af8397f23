#pragma once
#include "config/player_level_groups.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"

// The player's way through the main levels of the triple match: how far he has come, which is what opens features, and
// how often he plays and wins.
class TMatchModel : public GlobalSystem<TMatchModel>, public IInitable {
 public:
  void Init() override;

  static int32_t GetMainLevel();                  // that is played next, from 1 on
  int32_t CurLevelEnterTimes = 0;                 // tries that the last won level took
  static int32_t Tries();                         // at the level that was played last, won or not
  void CheckEnterTimesData();                     // today's counts become yesterday's
  void MainLevelFinish();                         // it was won: the next one is open
  bool TryToAutoShowPrepareView(LobbyTurn turn);  // "go on?", right after a win
  void CloseAutoShowPrepareView();                // not now

 private:
  void OnEnterGame();
  void CheckShowFreePorpLevel();
  void AddFirstPassRecord();
  PlayerLevelGroups groups_;
};

// True while the player is at home after a triple match that he won: the level that comes next has no failures yet.
bool IsJustWinInTMatch();
