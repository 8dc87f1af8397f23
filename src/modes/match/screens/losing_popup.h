#pragma once
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "ui/popup.h"
#include "ui/widgets/early_tap_filter.h"

// Base class of windows in which the player can give up a level. Before that, they show what would be lost, page after
// page: first all that a loss costs, then each streak and event at stake.
class LosingPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual LevelStop Reason() const = 0;
  void ShowLosses();
  bool ShowNextStake();  // false: all were seen; a double tap counts as one tap
  engine::Ref<Match> match_;

 private:
  std::vector<const LevelPanel*> panels_;
  size_t next_ = 0;
  EarlyTapFilter pageTaps_;
  engine::Ref<UIView> shown_;
};
