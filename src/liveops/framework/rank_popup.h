#pragma once
#include "liveops/framework/event_popup.h"
#include "social/ranks/rank_view.h"

// The ranks of an event. When it is over everybody gets what his place wins, whichever way he leaves; before that the
// window only shows them. Its template has a RankList named Ranks and a ContinueButton.
class RankPopup : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  // The lobby opens the one with the last ranks.
  bool Outlives(uint64_t) override { return final_ ? Event().RewardLeftMs() > 0 : Event().LeftMs() > 0; }
  bool PayLast() override;
  virtual RankLook Look() = 0;
  virtual std::vector<ItemData> Claim(int32_t rank) = 0;  // granted; nothing: not now, or it wins nothing
  int32_t Rank() const { return list_->Ranks().own < 0 ? 0 : list_->Ranks().Own().rank; }

 private:
  void OnContinue();
  engine::Ref<CommonRankView> list_;
  bool final_ = false;  // it shows the last ranks
  Bound<engine::Node> ranks_{this, "Root/Ranks"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &RankPopup::OnContinue};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &RankPopup::OnContinue};
};
