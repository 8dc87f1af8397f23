#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

struct DuelRival {
  std::string name;  // empty: not known yet
  int32_t head = 0;
};

// Shows both sides of a duel with their scores, on a node of the part Common/DuelSides:
//   sides_ = AddChildView<DuelSides>(place_);
//   sides_->Show({robot.name, robot.head}, own, other);
class DuelSides : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Show(const DuelRival& rival, int32_t own, int32_t other);
  void Score(int32_t own, int32_t other, float seconds = 0);
  void Crown(int32_t side);  // above 0: the player, below 0: the rival, 0: nobody
  // Runs through many faces and counts the seconds until Show(). Completes after timeMs.
  engine::Task<> Search(int32_t timeMs);

 private:
  engine::Task<> RunPast();
  engine::RunningTask search_;
  Bound<engine::Node> heads_{this, "Heads"};
  Bound<engine::Node> own_{this, "Heads/Own/Head"};
  Bound<engine::Label> ownName_{this, "Heads/Own/Name"};
  Bound<engine::Node> ownCrown_{this, "Heads/Own/Crown"};
  Bound<engine::Node> other_{this, "Heads/Other/Head"};
  Bound<engine::Label> otherName_{this, "Heads/Other/Name"};
  Bound<engine::Node> otherCrown_{this, "Heads/Other/Crown"};
  Bound<engine::Node> unknown_{this, "Heads/Other/Unknown"};
  Bound<engine::Node> versus_{this, "Heads/Versus"};
  Bound<engine::Label> seconds_{this, "Heads/Seconds"};
  Bound<engine::Node> bars_{this, "Bars"};
  Bound<engine::Slider> ownBar_{this, "Bars/Own"};
  Bound<engine::Slider> otherBar_{this, "Bars/Other"};  // fills from the right: its value is the part that stays empty
  Bound<engine::Label> ownScore_{this, "Bars/Own/Text"};
  Bound<engine::Label> otherScore_{this, "Bars/Other/Text"};
};

// Shown after a won level: its points fly to the player and fill their bar. The template uses the part Common/DuelWin.
class DuelWinPopup : public UIPopup {
 protected:
  void Show(const DuelRival& rival, int32_t own, int32_t other, int32_t gained);  // `own` includes `gained`
  virtual void OnLanded(int32_t own, int32_t other);  // called for each icon that arrives, with the scores by then
  engine::Ref<DuelSides> sides_;
  Bound<engine::Label> tips_{this, "Root/TipsText"};

 private:
  void Collect(int32_t own, int32_t other, int32_t gained);
  engine::Callback<void()> EmptyCloseAction() override { return {this, &DuelWinPopup::OnClose}; }
  void OnClose() { DoViewClose(); }
  Bound<engine::Node> place_{this, "Root/Sides"};
  Bound<engine::Node> icon_{this, "Root/Points/Icon"};
  Bound<engine::Label> points_{this, "Root/Points/Text"};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &DuelWinPopup::OnClose};
};
