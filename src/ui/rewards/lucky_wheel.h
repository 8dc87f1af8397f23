#pragma once
#include <vector>
#include "ui/rewards/item_view.h"
#include "ui/view.h"

// A wheel with eight prizes, made from the part Common/Wheel. The caller draws and grants the prize before the wheel
// turns:
//   wheel_ = AddChildView<LuckyWheel>(place_);
//   wheel_->Show(items);
//   co_await wheel_->TurnTo(slot, 1);
class LuckyWheel : public UIView {
 public:
  static constexpr Address<LuckyWheel> kAddress{"Common/Wheel"};
  void Show(const std::vector<ItemData>& items);  // by slot, from 0 on
  // Turns to this prize, shows it for `rest` seconds and lets it fly to its counter.
  engine::Task<> TurnTo(size_t slot, float rest);

 private:
  std::vector<engine::Ref<UIItemView>> cells_;
  Bound<engine::Node> disc_{this, "Disc"};
  Bound<engine::Node> slots_{this, "Disc/Slots"};
};
