#pragma once
#include "core/manager.h"
#include "engine/ui/button.h"
#include "ui/popup.h"

// When the game asks a new player to rate it: once he has played a little, and never again after he did.
class RateUsModel : public Singleton<RateUsModel> {
 public:
  bool IsRateUsIgnore() const;
  bool ShouldPopUpRateUs() const;
  bool PopUpRateUs(LobbyTurn turn = {});
};

// Rate now, later, or talk to the support instead. The lobby then waits for that talk, too.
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
