#pragma once
#include "liveops/offers/pack_view.h"
#include "liveops/offers/team_lives/team_lives.h"
#include "ui/bubbles/bubbles.h"

struct TeamLivesParam : UIViewParam {
  RowRef<GuildLifeController::Row> pack;
  const char* place = "";           // for the statistics
  engine::Callback<void()> bought;  // here; its goods fly already, and another pack may take its place
};

// One of the packs, in whatever window, with what the team gets of it:
//   AddChildView<TeamLivesPack>("Activities/GuildLifeGiftPack/Pack", parent, param);
class TeamLivesPack : public PackView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Show(RowRef<GuildLifeController::Row> pack);

 private:
  void Refresh();
  void OnBought(const IAPSuccessEvent& sale);
  void OnTip() { bubble_->CheckShow(); }
  std::shared_ptr<TeamLivesParam> param_;
  engine::Ref<DescBubbleView> bubble_;
  Bound<engine::Image> card_{this, "Card"};
  Bound<engine::Button> buy_{this, "BuyButton"};
  Bound<engine::Label> share_{this, "LifeText"};
  Bound<engine::Button> tip_{this, "TipsButton", &TeamLivesPack::OnTip};
  Bound<engine::Node> bubbleNode_{this, "Bubble"};
};

// The cheapest one that is left, as part of another window. Its node is asleep when there is none, and once it was
// bought.
class TeamLivesBanner : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Event<> Gone;
};
