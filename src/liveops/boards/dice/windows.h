#pragma once
#include "engine/object/guard.h"
#include "liveops/boards/dice/dice.h"
#include "ui/view.h"

inline MonopolyController& Board() { return *MonopolyController::Instance(); }

// For windows that the board waits for. They keep this parameter as long as they are open.
struct BoardWindowParam : UIViewParam {
  engine::Guard gone;                          // lets the board continue, however the window was closed
  int32_t shopId = 0;                          // for a pack: its row of the shop
  int32_t multiple = 1;                        // for a mini-game
  std::shared_ptr<std::vector<ItemData>> won;  // what a mini-game has granted
};
void OpenTilePack(std::shared_ptr<BoardWindowParam> param);
void OpenPairs(std::shared_ptr<BoardWindowParam> param);
void OpenDicePack(bool tapped);
void OpenBoardShop();
void OpenBoardRanks(LobbyTurn turn = {});
bool OpenBoard(const char* from, LobbyTurn turn = {});
