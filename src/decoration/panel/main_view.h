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

// The building point that the player opened, and the look that it should have from the start, if any.
struct DecorationMainParam : UIViewParam {
  int32_t node = 0, item = 0;
  bool atOnce = false;  // takes the first look without asking, unless stars are missing
};

// Shows over the home world while the player builds at one of its points: the looks to choose from, what they cost, and
// how far the area is.
class DecorationMainView : public UIView {
 public:
  static constexpr Address<DecorationMainView> kAddress{"UIDecoration/UIDecorationMain"};
  static ViewParam Sample();
  bool TakesScreen() const override { return true; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  void SetData(int32_t node, int32_t item);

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
  bool done_ = false;  // the purchase is made, its show runs
  bool next_ = false;  // the camera then goes on to where he could build next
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
