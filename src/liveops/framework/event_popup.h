#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "liveops/framework/live_event.h"
#include "ui/popup.h"

// The base of an event's windows: Root/Countdown tells how long it still goes on.
class EventPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float deltaTime) override;

 protected:
  virtual LiveEvent& Event() = 0;
  void OnClose() { DoViewClose(); }

 private:
  int64_t shown_ = -1;  // seconds
  Bound<engine::Button> close_{this, "Root/CloseButton", &EventPopup::OnClose, kMayMiss};
  Bound<engine::Label> time_{this, "Root/Countdown/Time", kMayMiss};
};
