#pragma once
#include "engine/object/guard.h"
#include "liveops/boards/dice/dice.h"
#include "ui/view.h"

inline MonopolyController& Board() { return *MonopolyController::Instance(); }

// For windows that the board waits for. They keep it as long as they are there.
struct BoardWindowParam : UIViewParam {
  engine::Guard gone;    // tells the board to go on, whatever became of the window
  int32_t shopId = 0;    // of a pack
  int32_t multiple = 1;  // of a game
};
void OpenTilePack(std::shared_ptr<BoardWindowParam> param);
void OpenPairs(std::shared_ptr<BoardWindowParam> param);
void OpenDicePack(bool tapped);
void OpenBoardShop();
void OpenBoardRanks(LobbyTurn turn = {});
bool OpenBoard(const char* from, LobbyTurn turn = {});
