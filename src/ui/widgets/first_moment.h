#pragma once
#include "engine/object/loop.h"

// Windows open by themselves while the player taps on: for a moment his taps mean what was there before.
//   if (first_moment_.Lasts()) return;
class FirstMoment {
 public:
  void Begin() { since_ = engine::Time().realNow; }
  bool Lasts() const { return engine::Time().realNow - since_ < 0.5; }
  // For buttons that cost coins: who pauses before his next tap hasn't read a price yet.
  bool LastsForCoins() const { return engine::Time().realNow - since_ < 1; }

 private:
  double since_ = engine::Time().realNow;
};
