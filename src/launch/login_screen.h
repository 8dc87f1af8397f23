#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The screen between the launch and the home world. Logs the player in, prepares their data, and continues even if the
// server refuses or doesn't answer.
class LoginController : public UIView {
 public:
  static constexpr Address<LoginController> kAddress{"UILogin/Login"};
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  engine::Task<> Begin();  // logs in by itself, once the language is settled
  void OnClickPlayButton();

 private:
  engine::Task<> Play();
  void ShowButton() { buttons_->SetActive(true); }
  void OnLoginSuccess();
  double pressedAt_ = -1;  // real time
  bool loginEnteredOnce_ = false;
  Bound<engine::Node> buttons_{this, "ButtonGroup"};
  Bound<engine::Button> play_{this, "ButtonGroup/PlayButton", &LoginController::OnClickPlayButton};
  Bound<engine::Label> userId_{this, "UIDGroup/UIDText"};
};
