#pragma once
#include <vector>
#include "ui/rewards/item_view.h"
#include "ui/view.h"

// A wheel of eight gifts, over the part Common/Wheel. What it will stop at is drawn and granted before it turns:
//   wheel_ = AddChildView<LuckyWheel>(place_);
//   wheel_->Show(items);
//   co_await wheel_->TurnTo(slot);
class LuckyWheel : public UIView {
 public:
  static constexpr Address<LuckyWheel> kAddress{"Common/Wheel"};
  void Show(const std::vector<ItemData>& items);  // by place, from 0 on
  engine::Task<> TurnTo(size_t slot);
  void Fly(size_t slot);  // that gift, to where it is counted

 private:
  std::vector<engine::Ref<UIItemView>> cells_;
  Bound<engine::Node> disc_{this, "Disc"};
  Bound<engine::Node> slots_{this, "Disc/Slots"};
};
