#pragma once
#include "engine/ui/button.h"
#include "ui/popup.h"

struct HelpParam : UIViewParam {
  float seconds = 1.8f;           // taps are ignored this long, because many are still meant for what opened the popup
  engine::Callback<void()> then;  // called once, when it has closed or couldn't open
  void OnNotOpened(const ViewKind&, const ViewParam&) override { then(); }
};
// Explains in pictures how something is played. One class serves all templates that use the part HelpPopup. A tap
// anywhere closes it.
//   HelpPopup::Show("UIDigTreasure/Help", {this, &DigMain::OnExplained});
class HelpPopup : public UIPopup {
 public:
  static constexpr Address<HelpPopup> kAddress{"SuperLightning/UISuperLightningHelp"};
  static void Show(std::string_view address, engine::Callback<void()> then = nullptr, LobbyTurn turn = {});
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &HelpPopup::OnTap}; }  // also for the back key

 private:
  void OnReadable();
  void OnTap();
  std::shared_ptr<HelpParam> param_;
  engine::Tween reading_;
  Bound<engine::Node> tap_{this, "Root/Tap"};
};
