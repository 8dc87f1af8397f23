#pragma once
#include "engine/ui/button.h"
#include "liveops/framework/ending_popup.h"
#include "ui/widgets/countdown.h"

// The base of an event's windows: Root/Countdown tells how long it still goes on, then that it is over.
class EventPopup : public EndingPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual LiveEvent& Event() = 0;
  const LiveEvent* EndsWith() override { return &Event(); }
  virtual bool Claims() { return true; }  // it is still of use when only the rewards wait
  bool Outlives(uint64_t) override { return Event().LeftMs() > 0 || (Event().RewardLeftMs() > 0 && Claims()); }
  void OnClose() { DoViewClose(); }
  void ShowOver();               // in place of the countdown
  void SetHeight(float height);  // of its frame

 private:
  void ShowTime() override;  // instead: for those that count to another end
  Bound<Countdown> time_{this, "Root/Countdown", kMayMiss};
};
