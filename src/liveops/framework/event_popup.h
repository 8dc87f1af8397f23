#pragma once
#include "engine/ui/button.h"
#include "liveops/framework/ending_popup.h"
#include "ui/widgets/countdown.h"

// Base class of an event's windows. Root/Countdown shows the time left, and then that the event is over.
class EventPopup : public EndingPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual LiveEvent& Event() = 0;
  const LiveEvent* BelongsTo() override { return &Event(); }
  virtual bool StaysForClaims() { return true; }  // true: stays of use after the end, while rewards can be claimed
  bool IsUsefulAt(uint64_t) override {
    return Event().LeftMs() > 0 || (Event().RewardLeftMs() > 0 && StaysForClaims());
  }
  void OnClose() { DoViewClose(); }
  void ShowOver();               // says that the event is over, in place of the countdown
  void SetHeight(float height);  // of the window's frame

 private:
  void ShowTime() override;  // override it to count down to another time
  Bound<Countdown> time_{this, "Root/Countdown", kOptional};
};
