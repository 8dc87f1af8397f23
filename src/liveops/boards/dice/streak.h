#pragma once
#include "liveops/boards/dice/windows.h"
#include "liveops/framework/streak_panel.h"

// How many dice a win brings.
class MonopolyWinstreakView : public StreakPanel {
 public:
  static constexpr Address<MonopolyWinstreakView> kAddress{"Activities/Monopoly/UIMonopolyWinningStreak"};

 private:
  std::vector<int32_t> Pays() const override { return Board().Pays(); }
  int32_t Streak(bool ofLevel) const override { return Board().Streak(ofLevel); }
  std::string Mark() const override { return ""; }
};
