#pragma once
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "ui/popup.h"
#include "ui/widgets/first_moment.h"

// A window in which a level may be given up. Before that it shows what goes with it, page after page: what a win would
// have brought, then each streak and event at stake.
class LosingPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual LevelStop Reason() const = 0;
  void ShowLosses();
  bool ShowNextStake();  // false: all were seen. The second tap of two turns no page
  engine::Ref<Match> match_;

 private:
  std::vector<const LevelPanel*> panels_;
  size_t next_ = 0;
  FirstMoment page_moment_;
  engine::Ref<UIView> shown_;
};
