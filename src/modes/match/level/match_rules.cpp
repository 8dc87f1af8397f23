#include "modes/match/level/match_rules.h"

#include <algorithm>
#include <utility>

#include "config/t_match_config_manager.h"
#include "modes/match/board/bar.h"

namespace {
constexpr float kLeastToGoOn = 20;  // seconds
}

MatchRules::MatchRules(std::shared_ptr<TMatchLevelData> data) : data_(std::move(data)) {
  const TMatch::Layout& layout = data_->layoutCfg;
  for (size_t i = 0; i < layout.TargetItemId.size() && i < layout.TargetItemCnt.size(); ++i)
    if (auto toy = TMatchConfigManager::Instance()->GetItem(layout.TargetItemId[i]))
      goals_.push_back({toy, layout.TargetItemCnt[i]});
  wanted_ = Left();
}

bool MatchRules::IsGoal(int32_t toy) const {
  return std::ranges::any_of(goals_, [&](auto& goal) { return goal.toy->Id == toy; });
}
int32_t MatchRules::Left() const {
  int32_t sum = 0;
  for (auto& goal : goals_) sum += std::max(goal.left, 0);
  return sum;
}
void MatchRules::Take(int32_t toy) { Change(toy, -1, INT32_MAX); }
void MatchRules::GiveBack(int32_t toy, int32_t there) { Change(toy, 1, there); }
void MatchRules::Change(int32_t toy, int32_t by, int32_t most) {
  auto goal = std::ranges::find_if(goals_, [&](auto& goal) { return goal.toy->Id == toy; });
  if (goal == goals_.end()) return;
  goal->left = std::min(goal->left + by, most);
  GoalChanged(size_t(goal - goals_.begin()));
}

bool MatchRules::Pass(float seconds) {
  if (frozen_ > 0) {
    frozen_ = std::max(frozen_ - seconds, 0.f);
    return false;
  }
  if (data_->LastTimes <= 0) return false;
  data_->LastTimes = std::max(data_->LastTimes - seconds, 0.f);
  return data_->LastTimes <= 0;
}
void MatchRules::AddTime(float seconds) {
  data_->LastTimes += seconds;
  TimeAdded(seconds);
}

bool MatchRules::Settle() { return !std::exchange(settled_, true); }
LevelStop MatchRules::StoppedBy(const Bar& bar) const {
  if (settled_) return LevelStop::None;
  return data_->LastTimes <= 0 ? LevelStop::Time : bar.Full() ? LevelStop::Room : LevelStop::None;
}
void MatchRules::GoOn() {
  if (data_->LastTimes < kLeastToGoOn) AddTime(kLeastToGoOn - data_->LastTimes);
}
