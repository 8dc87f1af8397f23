#pragma once
#include "engine/ui/button.h"
#include "ui/popup.h"

// Shows the ways to discard something: with two taps or with three. Nothing opens it yet.
class CommonDiscardController : public UIPopup {
 public:
  static constexpr Address<CommonDiscardController> kAddress{"UICommon/CommonDiscard"};
  static void Open();

 private:
  Bound<engine::Button> close_{this, "Root/TopGroup/CloseButton", &CommonDiscardController::DoViewClose};
  Bound<engine::Button> ok_{this, "Root/MainGroup/OKButton", &CommonDiscardController::DoViewClose};
};
