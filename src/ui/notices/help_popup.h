#pragma once
#include "engine/ui/button.h"
#include "ui/popup.h"

struct HelpParam : UIViewParam {
  float seconds = 1.8f;           // so long it ignores taps, since many come from the tap that opened it
  engine::Callback<void()> then;  // once, when it has closed or couldn't open
  void OnNotOpened(const ViewKind&, const ViewParam&) override { then(); }
};
// How something is played, in pictures: one class for all templates made of the part HelpPopup. A tap anywhere closes
// it.
//   HelpPopup::Show("UIDigTreasure/Help", {this, &DigMain::OnExplained});
class HelpPopup : public UIPopup {
 public:
  static constexpr Address<HelpPopup> kAddress{"SuperLightning/UISuperLightningHelp"};
  static void Show(std::string_view address, engine::Callback<void()> then = nullptr, LobbyTurn turn = {});
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &HelpPopup::OnTap}; }  // the back key's, too

 private:
  void OnReadable();
  void OnTap();
  std::shared_ptr<HelpParam> param_;
  engine::Tween reading_;
  Bound<engine::Node> tap_{this, "Root/Tap"};
};
