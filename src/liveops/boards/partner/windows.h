#pragma once
#include "core/lobby_turn.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/framework/streak_panel.h"

bool OpenWheel(LobbyTurn turn = {});
void CloseWheel();
void OpenPartnerPack();
void OpenPartnerExit();
void OpenPartnerInvites();
void OpenPartnerLadder(engine::Callback<void()> then);

// How many tokens a win brings.
class PartnerWinStreakView : public StreakPanel {
 public:
  static constexpr Address<PartnerWinStreakView> kAddress{"Activities/Partner/UIPartnerWinningStreak"};

 private:
  std::vector<int32_t> Pays() const override { return Pair().Base().WinStreakMultiple; }
  int32_t Streak(bool ofLevel) const override { return Pair().Streak(ofLevel); }
};
