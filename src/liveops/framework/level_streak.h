#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>
#include "storage/record.h"

// Won levels in a row, of which each level that begins puts all at stake: who quits, loses or ends the game in it has
// none. The record always says what the player would be left with; the event tells of each moment:
//   "TMATCH_GAME_ENTER"          streak_.Enter(record->wins);
//   "TMATCH_GAME_WIN"            streak_.Win(record->wins);
//   "TMatchResultExecute", Last  Add(LevelPay(steps, streak_.At(record->wins))), streak_.Count(record->wins);
//   "TMATCH_GAME_EXIT"           streak_.Lose();
class LevelStreak {
 public:
  void Enter(Stored<int32_t>& wins) {
    before_ = *wins;
    at_stake_ = true;
    wins = 0;
  }
  void Win(Stored<int32_t>& wins) {  // gives back what was at stake
    if (std::exchange(at_stake_, false))
      wins = before_;
    else
      before_ = *wins;  // the event has begun in the middle of the level
  }
  void Lose() { at_stake_ = false; }
  // One more, once the level has been paid for.
  void Count(Stored<int32_t>& wins, int32_t most = INT32_MAX) { wins = std::min(*wins + 1, most); }

  int32_t At(const Stored<int32_t>& wins) const { return at_stake_ ? before_ : *wins; }
  // With which the last level began. Windows at a level's end start there: by then the win has been counted.
  int32_t Before() const { return before_; }

 private:
  int32_t before_ = 0;
  bool at_stake_ = false;
};

// What a win brings: the step of the streak, the last one for longer streaks, times the factor of the level's
// difficulty, which counts from 1. Whatever is missing counts as 1.
inline int32_t LevelPay(const std::vector<int32_t>& steps, int32_t streak, const std::vector<int32_t>& factors = {},
                        int32_t difficulty = 0) {
  const int32_t step = steps.empty() || streak < 0 ? 1 : steps[std::min(size_t(streak), steps.size() - 1)];
  return difficulty < 1 || size_t(difficulty) > factors.size() ? step : step * factors[size_t(difficulty) - 1];
}
