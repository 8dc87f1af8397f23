#pragma once
#include <vector>
#include "core/enums/bi.h"
#include "decoration/manager.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "ui/bubbles/bubbles.h"
#include "ui/view.h"

class DecoMap;

// The building point that the player has opened, and the look that is selected first; 0: the current one.
struct DecorationMainParam : UIViewParam {
  int32_t node = 0, item = 0;
  Visit visit = Visit::Look;
};

// The panel over the home world while the player builds at one of its points. Shows the looks to choose from, their
// prices, and the progress of the area.
class DecorationMainView : public UIView {
 public:
  static constexpr Address<DecorationMainView> kAddress{"UIDecoration/UIDecorationMain"};
  static ViewParam Sample();
  bool TakesScreen() const override { return true; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  void SetData(int32_t node, int32_t item, Visit visit = Visit::Look);

 private:
  void SelectItem(int32_t item);
  void RefreshButtons();
  void RefreshProgress(float seconds);
  void RefreshStars();
  void OnConfirm();
  void OnBuy();
  void OnCancel();
  engine::Task<> OnWatch();
  void Lack(int32_t currency);
  void OnBox();
  engine::Task<> Celebrate(Built built, int32_t price, bool first);
  engine::Task<> ShowNode(int32_t node, int32_t price);
  engine::Task<> ShowArea(Built built);
  engine::Task<> FlyStars(int32_t count);
  void CountStars(float seconds);
  void Slide(bool in);
  void Slide(engine::Ref<engine::Node> part, float to);
  bool OnIsland() const;
  void TellIsland(BiUtil::GameEventType event) const;

  int32_t node_ = 0, item_ = 0;
  bool done_ = false;  // the purchase is made, and its animation is running
  bool next_ = false;  // afterwards the camera moves to the next point to build
  engine::Guard still_;
  int32_t starsShown_ = 0;
  std::vector<engine::Ref<engine::Node>> cells_;
  Bound<engine::Node> top_{this, "Safe/TopGroup"};
  Bound<engine::Node> panel_{this, "Safe/SelectUI"};
  Bound<engine::Label> stars_{this, "Safe/TopGroup/Stars/Text"};
  Bound<engine::Node> starIcon_{this, "Safe/TopGroup/Stars/Icon"};
  Bound<engine::Slider> progress_{this, "Safe/TopGroup/Slider"};
  Bound<engine::Label> progressText_{this, "Safe/TopGroup/Slider/Text"};
  Bound<engine::Button> box_{this, "Safe/TopGroup/Box", &DecorationMainView::OnBox};
  engine::Ref<ItemBubbleView> inBox_;
  Bound<engine::Label> areaName_{this, "Safe/TopGroup/AreaName"};
  Bound<engine::Label> title_{this, "Safe/SelectUI/Title"};
  Bound<engine::ScrollView> looks_{this, "Safe/SelectUI/FurnituresLayout"};
  Bound<engine::Button> cancel_{this, "Safe/SelectUI/CloseButton", &DecorationMainView::OnCancel};
  Bound<engine::Button> confirm_{this, "Safe/SelectUI/Buttons/SureSelectButton", &DecorationMainView::OnConfirm};
  Bound<engine::Button> buy_{this, "Safe/SelectUI/Buttons/BuyButton", &DecorationMainView::OnBuy};
  Bound<engine::Button> watch_{this, "Safe/SelectUI/Buttons/ADSButton", &DecorationMainView::OnWatch};
};
