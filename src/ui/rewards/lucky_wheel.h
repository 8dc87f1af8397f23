#pragma once
#include <vector>
#include "ui/rewards/item_view.h"
#include "ui/view.h"

// A wheel of eight gifts, over the part Common/Wheel. What it will stop at is drawn and granted before it turns:
//   wheel_ = AddChildView<LuckyWheel>(place_);
//   wheel_->Show(items);
//   co_await wheel_->Give(slot, 1);
class LuckyWheel : public UIView {
 public:
  static constexpr Address<LuckyWheel> kAddress{"Common/Wheel"};
  void Show(const std::vector<ItemData>& items);  // by place, from 0 on
  // Turns to that gift, leaves it there for so many seconds to be looked at, and lets it fly to where it is counted.
  engine::Task<> Give(size_t slot, float rest);

 private:
  std::vector<engine::Ref<UIItemView>> cells_;
  Bound<engine::Node> disc_{this, "Disc"};
  Bound<engine::Node> slots_{this, "Disc/Slots"};
};
