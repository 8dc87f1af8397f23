#pragma once
#include <memory>
#include <vector>
#include "config/rows/t_match.h"
#include "config/table.h"
#include "engine/object/event.h"
#include "modes/match/level/level_stop.h"
#include "progress/level_data.h"

class Bar;

// The rules of a level: its goals, its time, and when it is over. They don't depend on screens, toys or the device's
// clock. Match tells them what happens, and everybody else can ask here.
class MatchRules : public engine::Object {
 public:
  explicit MatchRules(std::shared_ptr<TMatchLevelData> data);

  // --- the goals
  struct Goal {
    RowRef<TMatch::Item> toy;
    int32_t left = 0;  // below 1: reached
  };
  const std::vector<Goal>& Goals() const { return goals_; }
  bool IsGoal(int32_t toy) const;
  int32_t Left() const;  // toys that are left to collect, for all goals
  bool NearlyDone() const { return Left() * 4 <= wanted_; }
  void Take(int32_t toy);  // the toy has moved into the bar
  // The toy has moved back into the pile. `there` is how many of its kind lie in the pile now, including hidden ones:
  // no goal asks for more.
  void GiveBack(int32_t toy, int32_t there);
  engine::Event<size_t> GoalChanged;  // the index of the goal

  // --- the time
  float Time() const { return data_->LastTimes; }
  bool Pass(float seconds);  // true: the time has just run out
  void AddTime(float seconds);
  void Freeze(float seconds) { frozen_ += seconds; }
  bool Frozen() const { return frozen_ > 0; }
  engine::Event<float> TimeAdded;

  // --- the end
  void Begin() { begun_ = true; }
  bool Begun() const { return begun_; }
  bool Settled() const { return settled_; }
  bool Running() const { return begun_ && !settled_; }
  bool Settle();  // false: it was settled already
  LevelStop StoppedBy(const Bar& bar) const;
  // The player continues. Adds time if there is hardly any, so that they needn't pay again at once.
  void GoOn();

 private:
  void Change(int32_t toy, int32_t by, int32_t most);
  std::shared_ptr<TMatchLevelData> data_;
  std::vector<Goal> goals_;
  int32_t wanted_ = 0;  // toys of all goals at the beginning
  float frozen_ = 0;    // seconds left
  bool begun_ = false, settled_ = false;
};
