#pragma once
#include "engine/ui/graphic.h"
#include "ui/view.h"

struct UITMatchPreLevelBoostParams : UIViewParam {
  bool useClock = false, useLighting = false, super = false;
};

// The boosts that were chosen for this level arrive. It closes by itself and only shows what the level does.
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
