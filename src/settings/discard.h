#pragma once
#include "engine/ui/button.h"
#include "ui/popup.h"

// Shows how many taps it takes to discard something.
class CommonDiscardController : public UIPopup {
 public:
  static constexpr Address<CommonDiscardController> kAddress{"UICommon/CommonDiscard"};
  static void Open();

 private:
  Bound<engine::Button> close_{this, "Root/TopGroup/CloseButton", &CommonDiscardController::DoViewClose};
  Bound<engine::Button> ok_{this, "Root/MainGroup/OKButton", &CommonDiscardController::DoViewClose};
};
