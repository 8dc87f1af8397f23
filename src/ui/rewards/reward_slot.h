#pragma once
#include <string>
#include <vector>
#include "engine/ui/button.h"
#include "ui/bubbles/bubbles.h"

enum class RewardState : uint8_t { Locked, Coming, Ready, Claimed };  // Coming: only time or points are missing

// A step of a pass, a streak, a ladder or a calendar, over the part Common/RewardSlot. One item shows itself, several
// are in a box: a tap on one that isn't ready yet tells what it holds.
//   slot->Show({items, RewardState::Ready, {this, &Pass::OnClaim}});
struct RewardSlotParam : UIViewParam {
  std::vector<ItemData> items;
  RewardState state = RewardState::Locked;
  std::string picture;              // in place of its items
  int32_t box = 0;                  // grade of the box that several are in; 0: the template's own picture
  engine::Callback<void()> claim;   // of a ready one; once a tap
  engine::Callback<void()> tapped;  // one that isn't; without it a box tells what it holds
  float seconds = 3;                // for which it does
};
class RewardSlot : public UIView {
 public:
  static constexpr Address<RewardSlot> kAddress{"Common/RewardSlot"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  void Refresh(const RewardSlotParam& param);

 private:
  void OnTap();
  RewardSlotParam shown_;
  engine::Ref<ItemBubbleView> content_;
  Bound<engine::Node> item_{this, "Item"};
  Bound<engine::Node> box_{this, "Box"};
  Bound<engine::Node> claimMark_{this, "Claim"};
  Bound<engine::Node> lock_{this, "Lock"};
  Bound<engine::Node> check_{this, "Check"};
  Bound<engine::Node> bubble_{this, "Bubble"};
  Bound<engine::Button> button_{this, "", &RewardSlot::OnTap};
};
