#pragma once
#include <string>
#include <utility>
#include "core/lobby_turn.h"
#include "core/sub_system.h"

struct TMatchResultExecuteEvent;

// A stronger lightning booster for players who have won several levels. It is lost if a level that was started with it
// is not won.
class SuperLightModel : public GlobalSystem<SuperLightModel>, public IInitable {
 public:
  void Init() override;

  bool IsActived() const;
  int32_t RealWinCnt() const;  // includes the wins that are held back during a level
  bool HaveSuperLight() const;
  int32_t GetWinCnt() const;
  bool IsFull() const;
  float GetPercent() const;
  std::string GetPercentString() const;  // "2/3"

  void WinstreakCntPlus();
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // wins counted since the last call
  bool OpenMainView(bool isPop, LobbyTurn turn = {});
  bool CheckPopMain(LobbyTurn turn);   // shows the main window, at most once a day
  bool CheckPopClaim(LobbyTurn turn);  // shows the claim window once the count is full

 private:
  void OnGameStart();
  void OnGameWin();
  void OnGameExit() { tempWinCnt_ = 0; }
  void OnResult(const TMatchResultExecuteEvent& event);
  int32_t tempWinCnt_ = 0, gained_ = 0;
  bool tempClaimPoped_ = false;
};
