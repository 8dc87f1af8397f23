#pragma once
#include "liveops/offers/pack_view.h"
#include "liveops/offers/team_lives/team_lives.h"
#include "ui/bubbles/bubbles.h"

const char* HueOf(const GuildLifeController::Row& pack);

struct TeamLivesParam : UIViewParam {
  RowRef<GuildLifeController::Row> pack;
  const char* place = "";           // for the statistics
  engine::Callback<void()> bought;  // after a purchase here: the items are flying, and Show() may replace the pack
};

// One of the packs, as part of any window, with the team's share:
//   AddChildView<TeamLivesPack>("Activities/GuildLifeGiftPack/Pack", parent, param);
class TeamLivesPack : public PackView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Show(RowRef<GuildLifeController::Row> pack);

 private:
  void Refresh();
  void OnBought(const IAPSuccessEvent& sale);
  void OnTip() { bubble_->CheckShow(); }
  void OnBubble();
  std::shared_ptr<TeamLivesParam> param_;
  engine::Ref<DescBubbleView> bubble_;
  Bound<engine::Image> card_{this, "Card"};
  Bound<engine::Button> buy_{this, "BuyButton"};
  Bound<engine::Label> share_{this, "LifeText"};
  Bound<engine::Button> tip_{this, "TipsButton", &TeamLivesPack::OnTip};
  Bound<engine::Button> bubbleButton_{this, "Bubble", &TeamLivesPack::OnBubble};
};

// The cheapest pack that is left, as part of another window. Its node is inactive if there is none, after it was
// bought, and after the sale.
class TeamLivesBanner : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Event<> Gone;

 private:
  void Refresh();
  void Hide();
};
