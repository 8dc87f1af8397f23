#pragma once
#include <utility>
#include "engine/object/loop.h"

// Windows open by themselves while the player taps on: for a moment his taps mean what was there before.
//   if (first_moment_.Lasts()) return;
class FirstMoment {
 public:
  void Begin() { since_ = engine::Time().realNow; }
  bool Lasts() const { return engine::Time().realNow - since_ < 0.5; }
  // For buttons that cost coins, with each tap: who pauses before his next one hasn't read a price yet, and who taps on
  // and on neither.
  bool LastsForCoins() {
    const double now = engine::Time().realNow, before = std::exchange(tapped_, now);
    return now - since_ < 1 || now - before < 0.4;
  }

 private:
  double since_ = engine::Time().realNow, tapped_ = -1;
};
