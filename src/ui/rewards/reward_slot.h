#pragma once
#include <string>
#include <vector>
#include "engine/ui/button.h"
#include "ui/bubbles/bubbles.h"

enum class RewardState : uint8_t { Locked, Coming, Ready, Claimed };  // Coming: only time or points are missing

// A step of a pass, a streak, a ladder or a calendar, made from the part Common/RewardSlot. A single item is shown
// itself; several are in a box, and a tap on a box that can't be claimed now shows what it contains.
//   RewardSlotParam gift;
//   gift.items = items;
//   gift.state = RewardState::Ready;
//   gift.claim = {this, &Pass::OnClaim};
//   slot->Refresh(gift);
struct RewardSlotParam : UIViewParam {
  std::vector<ItemData> items;
  RewardState state = RewardState::Locked;
  std::string picture;              // shown instead of the items
  int32_t box = 0;                  // grade of the box for several items; 0: the template's own picture
  engine::Callback<void()> claim;   // called when a ready reward is tapped
  engine::Callback<void()> tapped;  // called when another one is tapped; null: a box shows its contents
  float seconds = 3;                // how long the contents are shown
};
class RewardSlot : public UIView {
 public:
  static constexpr Address<RewardSlot> kAddress{"Common/RewardSlot"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  void Refresh(const RewardSlotParam& param);
  void FlyUp() { cell_->Fly_Flutter(); }  // lets its single item rise from its place and fade

 private:
  void OnTap();
  RewardSlotParam shown_;
  bool claiming_ = false;  // a ready reward was tapped, and Refresh() hasn't been called since
  engine::Ref<UIItemView> cell_;
  engine::Ref<ItemBubbleView> content_;
  Bound<engine::Node> item_{this, "Item"};
  Bound<engine::Node> box_{this, "Box"};
  Bound<engine::Node> claimMark_{this, "Claim"};
  Bound<engine::Node> lock_{this, "Lock"};
  Bound<engine::Node> check_{this, "Check"};
  Bound<engine::Node> bubble_{this, "Bubble"};
  Bound<engine::Button> button_{this, "", &RewardSlot::OnTap};
};

void ShakeLock(engine::Ref<engine::Node> lock);  // the answer to a tap on something that is still locked
