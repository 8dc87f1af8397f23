#pragma once
#include "core/manager.h"
#include "engine/ui/button.h"
#include "ui/popup.h"

// Decides when the game asks a new player to rate it: from a certain level on, at most every three days, and never
// again once they have done so.
class RateUsModel : public Singleton<RateUsModel> {
 public:
  bool IsRateUsIgnore() const;
  bool ShouldPopUpRateUs() const;
  bool PopUpRateUs(LobbyTurn turn = {});
};

// Lets the player rate the game, do so later, or contact the support instead. The lobby's turn then lasts until that
// chat is closed.
class RateUsController : public UIPopup {
 public:
  static constexpr Address<RateUsController> kAddress{"UIRateUs/RateUs"};
  void OnViewOpen(ViewParam param) override;
  void OnViewDestroy() override;

 private:
  void OnSupportButtonClick();
  void OnButtonFirstButtonClick();
  bool closeShowContactUs_ = false;
  Bound<engine::Button> laterButton_{this, "LaterOnButton", &RateUsController::DoViewClose};
  Bound<engine::Button> rateusButton_{this, "RateUsButton", &RateUsController::OnButtonFirstButtonClick};
  Bound<engine::Button> supportButton_{this, "LaterButton", &RateUsController::OnSupportButtonClick};
};
