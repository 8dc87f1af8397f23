#pragma once
#include "liveops/boards/marbles/marbles.h"
#include "liveops/framework/streak_panel.h"

inline MarblesActivityController& Machine() { return *MarblesActivityController::Instance(); }

bool OpenMachine(const char* from, LobbyTurn turn = {});
void ReplayMarble();  // for developers: shows the last shot's flight again, without shooting
void LeaveMachine();
void OpenMarblePack();
void OpenMarbleExit();
void OpenMarbleLadder(engine::Callback<void()> then);
void OpenMarbleRanks(LobbyTurn turn = {});

// How many marbles a win brings.
class MarblesWinStreakView : public StreakPanel {
 public:
  static constexpr Address<MarblesWinStreakView> kAddress{"Activities/Marbles/UIMarblesWinningStreak"};

 private:
  std::vector<int32_t> Pays() const override { return Machine().Base().WinStreakMultiple; }
  int32_t Streak(bool ofLevel) const override { return Machine().Streak(ofLevel); }
};
