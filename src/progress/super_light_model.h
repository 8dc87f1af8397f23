#pragma once
#include <string>
#include <utility>
#include "core/lobby_turn.h"
#include "core/sub_system.h"

struct TMatchResultExecuteEvent;

// Lightning that strikes harder, for those who win level after level. A level played with it puts it at stake.
class SuperLightModel : public GlobalSystem<SuperLightModel>, public IInitable {
 public:
  void Init() override;

  bool IsActived() const;
  int32_t RealWinCnt() const;  // also while a level holds the count back
  bool HaveSuperLight() const;
  int32_t GetWinCnt() const;
  bool IsFull() const;
  float GetPercent() const;
  std::string GetPercentString() const;  // "2/3"

  void WinstreakCntPlus();
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // wins counted since the player last saw it
  bool OpenMainView(bool isPop, LobbyTurn turn = {});
  bool CheckPopMain(LobbyTurn turn);   // once a day
  bool CheckPopClaim(LobbyTurn turn);  // when the count fills

 private:
  void OnGameStart();
  void OnGameWin();
  void OnGameExit() { tempWinCnt_ = 0; }
  void OnResult(const TMatchResultExecuteEvent& event);
  int32_t tempWinCnt_ = 0, gained_ = 0;
  bool tempClaimPoped_ = false;
};
