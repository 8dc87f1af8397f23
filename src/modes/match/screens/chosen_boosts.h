#pragma once
#include "engine/ui/graphic.h"
#include "ui/view.h"

struct UITMatchPreLevelBoostParams : UIViewParam {
  bool useClock = false, useLighting = false, super = false;
};

// Shows how the boosters that were chosen for this level arrive. It is only an animation, and closes by itself.
class UITMatchPreLevelBoost : public UIView {
 public:
  static constexpr Address<UITMatchPreLevelBoost> kAddress{"UITMatchMain/UILevelBoostClock"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;

 private:
  engine::Task<> Show(bool clock);
  Bound<engine::Image> clock_{this, "Root/Clock"};
  Bound<engine::Image> lightning_{this, "Root/Lighting"};
};
