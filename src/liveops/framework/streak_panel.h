#pragma once
#include <string>
#include <vector>
#include "engine/ui/label.h"
#include "ui/view.h"

// What a win brings after so many wins in a row, over the part <StreakPanel icon="marble"/>: five steps and a crown on
// the present one, which climbs when a level was won and falls while its player is about to lose it. An event derives
// its own and registers it for both moments:
//   RegisterLevelPanel({"Marbles", LevelMoment::Won, &Shown, kViewKind<MarblesStreak>});
//   RegisterLevelPanel({"Marbles", LevelMoment::AtStake, &Shown, kViewKind<MarblesStreak>});
// In a window of its own it stands still: AddChildView<MarblesStreak>(place).
class StreakPanel : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual std::vector<int32_t> Pays() const = 0;       // the five steps
  virtual int32_t Streak(bool ofLevel) const = 0;      // ofLevel: with which the level began; LevelStreak::Before()
  virtual std::string Mark() const { return "x"; }     // before each number
  virtual bool RestsAtStake() const { return false; }  // the crown, in place of falling

 private:
  static constexpr int32_t kLast = 4;
  engine::Task<> Move(int32_t from, int32_t to);
  void Select(int32_t step);
  engine::Vec3 Above(int32_t step) const;
  Bound<engine::Label> stake_{this, "Stake"};
  Bound<engine::Node> steps_{this, "Steps"};
  Bound<engine::Node> crown_{this, "Crown"};
};
