#pragma once
#include "engine/object/event.h"
#include "progress/match_param.h"

class Match;

// Rewards players who collect quickly. Each stage asks for a number of toys, each within some seconds of the last. A
// longer pause restarts the stage. The last stage repeats.
class ComboRun : public engine::Object {
 public:
  ComboRun(Match& match, std::vector<ComboData> stages) : match_(match), stages_(std::move(stages)) {}
  const ComboData& Stage() const { return stages_[stage_]; }
  int32_t Count() const { return count_; }
  float Left() const { return left_; }            // seconds for the next toy
  int32_t CoinCollect() const { return coins_; }  // rewards of its completed stages, and what AddCoins has added
  void AddCoins(int32_t count) { coins_ += count; }
  void CollectOne();
  void Update(float delta);  // call it while no window is open, even during a freeze or a lesson
  engine::Event<> Changed;
  engine::Event<const ComboData&> Completed;

 private:
  Match& match_;
  std::vector<ComboData> stages_;
  size_t stage_ = 0;
  int32_t count_ = 0, coins_ = 0;
  float left_ = 0;
};
