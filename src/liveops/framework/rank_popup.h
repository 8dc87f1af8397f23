#pragma once
#include "liveops/framework/event_popup.h"
#include "social/ranks/rank_view.h"

// Shows the ranking of an event. Once the event is over, closing the window in any way grants the reward for the
// player's rank. Its template has a RankList named Ranks and a ContinueButton.
class RankPopup : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  // Closes when the event ends, because the lobby then opens another one with the final ranks.
  bool IsUsefulAt(uint64_t) override { return final_ ? Event().RewardLeftMs() > 0 : Event().LeftMs() > 0; }
  bool PayLast() override;
  virtual RankLook Look() = 0;
  virtual std::vector<ItemData> Claim(int32_t rank) = 0;  // grants and returns the reward; empty: nothing to claim
  int32_t Rank() const { return list_->Ranks().own < 0 ? 0 : list_->Ranks().Own().rank; }

 private:
  void OnContinue();
  engine::Ref<CommonRankView> list_;
  bool final_ = false;  // it shows the final ranks
  Bound<engine::Node> ranks_{this, "Root/Ranks"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &RankPopup::OnContinue};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &RankPopup::OnContinue};
};
