#pragma once
#include <string>
#include <vector>
#include "engine/ui/label.h"
#include "ui/view.h"

// Shows what a win brings, depending on the streak: five steps, and a crown on the present one. The crown climbs after
// a win, and falls while the player is about to lose the level. The template contains the part StreakPanel with the
// event's icon. An event derives its own panel and registers it for both moments:
//   RegisterLevelPanel({"Marbles", LevelMoment::Won, &Shown, kViewKind<MarblesStreak>});
//   RegisterLevelPanel({"Marbles", LevelMoment::AtStake, &Shown, kViewKind<MarblesStreak>});
// In any other window, the crown doesn't move: AddChildView<MarblesStreak>(place).
class StreakPanel : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual std::vector<int32_t> Pays() const = 0;       // the five steps
  virtual int32_t Streak(bool ofLevel) const = 0;      // ofLevel: at the start of the level, LevelStreak::Before()
  virtual std::string Mark() const { return "x"; }     // before each number
  virtual bool RestsAtStake() const { return false; }  // true: the crown doesn't fall

 private:
  static constexpr int32_t kLast = 4;
  engine::Task<> Move(int32_t from, int32_t to);
  void Select(int32_t step);
  engine::Vec3 Above(int32_t step) const;
  Bound<engine::Label> stake_{this, "Stake"};
  Bound<engine::Node> steps_{this, "Steps"};
  Bound<engine::Node> crown_{this, "Crown"};
};
