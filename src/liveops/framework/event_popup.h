#pragma once
#include "engine/ui/button.h"
#include "liveops/framework/live_event.h"
#include "ui/popup.h"
#include "ui/widgets/countdown.h"

// The base of an event's windows: Root/Countdown tells how long it still goes on, then that it is over.
class EventPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual LiveEvent& Event() = 0;
  virtual void OnOver() {}  // while it was open
  void OnClose() { DoViewClose(); }

 private:
  void OnEnd();
  void ShowOver();
  Bound<Countdown> time_{this, "Root/Countdown", kMayMiss};
};
