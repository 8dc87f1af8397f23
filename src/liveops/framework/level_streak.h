#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>
#include "liveops/framework/live_event.h"
#include "storage/record.h"

// Counts levels won in a row. Each level that begins puts the whole streak at stake: it is lost if the player quits,
// loses or closes the game. So during a level, the record holds what would remain then, usually 0. The streak takes and
// returns the stake by itself, before the event is told about the level. The callback returns where the streak is
// stored, or null while levels don't count:
//   LevelStreak streak_{*this, [this] { return HasStarted() ? &Record()->wins : nullptr; }};
//   void OnLevelWon(const PlayedLevel&) override {
//     Add(LevelPay(steps, streak_.Current()));
//     streak_.AddWin();
//   }
class LevelStreak {
 public:
  using Place = std::function<Stored<int32_t>*()>;
  LevelStreak(LiveEvent& event, Place place) : place_(std::move(place)) { event.streaks_.push_back(this); }
  LevelStreak(const LevelStreak&) = delete;

  int32_t Current() const {  // the present streak, also while it is at stake
    auto* wins = atStake_ ? nullptr : place_();
    return wins ? **wins : atStake_ ? before_ : 0;
  }
  // The streak with which the last level began. Windows at the end of a level start from it, because the win has been
  // counted by then.
  int32_t Before() const { return before_; }
  void AddWin(int32_t most = INT32_MAX) {  // call it after using Current() for the level's reward
    if (auto* wins = place_()) *wins = std::min(**wins + 1, most);
  }
  void RiskNothing() { GiveBack(); }  // call it in OnLevelBegins if this level puts nothing at stake

 private:
  friend class LiveEvent;
  void Begin() {
    auto* wins = place_();
    before_ = wins ? **wins : 0;
    atStake_ = bool(wins);
    if (wins) *wins = 0;
  }
  void Win() {
    auto* wins = place_();
    if (!atStake_) before_ = wins ? **wins : 0;  // after RiskNothing(), or if the event began during the level
    GiveBack();
  }
  void GiveBack() {
    auto* wins = place_();
    if (std::exchange(atStake_, false) && wins) *wins = before_;
  }
  void Lose() { atStake_ = false; }
  Place place_;
  int32_t before_ = 0;
  bool atStake_ = false;
};

// Returns what a win brings: the value for this streak, or the last one for longer streaks, multiplied by the factor
// for the level's difficulty, which counts from 1. Missing values and factors count as 1.
inline int32_t LevelPay(const std::vector<int32_t>& steps, int32_t streak, const std::vector<int32_t>& factors = {},
                        int32_t difficulty = 0) {
  const int32_t step = steps.empty() || streak < 0 ? 1 : steps[std::min(size_t(streak), steps.size() - 1)];
  return difficulty < 1 || size_t(difficulty) > factors.size() ? step : step * factors[size_t(difficulty) - 1];
}
