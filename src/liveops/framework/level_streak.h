#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>
#include "liveops/framework/live_event.h"
#include "storage/record.h"

// Won levels in a row, of which each level that begins puts all at stake: who quits, loses or ends the game in it has
// none. The record always says what the player would be left with; the streak gives and takes the stake by itself,
// before its event hears of the level. It is told where it is kept, and by none that nothing counts now:
//   LevelStreak streak_{*this, [this] { return HasStarted() ? &Kept()->wins : nullptr; }};
//   void OnLevelWon(const PlayedLevel&) override {
//     Add(LevelPay(steps, streak_.At()));
//     streak_.Count();
//   }
class LevelStreak {
 public:
  using Place = std::function<Stored<int32_t>*()>;
  LevelStreak(LiveEvent& event, Place place) : place_(std::move(place)) { event.streaks_.push_back(this); }
  LevelStreak(const LevelStreak&) = delete;

  int32_t At() const {  // also while it is at stake
    auto* wins = at_stake_ ? nullptr : place_();
    return wins ? **wins : at_stake_ ? before_ : 0;
  }
  // With which the last level began. Windows at a level's end start there: by then the win has been counted.
  int32_t Before() const { return before_; }
  void Count(int32_t most = INT32_MAX) {  // one more, once the level has been paid for
    if (auto* wins = place_()) *wins = std::min(**wins + 1, most);
  }
  void Spare() { GiveBack(); }  // from OnLevelBegins: nothing is at stake in this one

 private:
  friend class LiveEvent;
  void Begin() {
    auto* wins = place_();
    before_ = wins ? **wins : 0;
    at_stake_ = bool(wins);
    if (wins) *wins = 0;
  }
  void Win() {
    auto* wins = place_();
    if (!at_stake_) before_ = wins ? **wins : 0;  // the event has begun in the middle of the level
    GiveBack();
  }
  void GiveBack() {
    auto* wins = place_();
    if (std::exchange(at_stake_, false) && wins) *wins = before_;
  }
  void Lose() { at_stake_ = false; }
  Place place_;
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
