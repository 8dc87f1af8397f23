#pragma once
#include "liveops/framework/live_event.h"
#include "ui/popup.h"

struct ActivityUpdateEvent;

// The base of windows whose matter ends: of events, and of what is sold for a while. They judge that by the clock
// alone, since a purchase may close its event. Once they are over they say so and close, but never before a payment has
// come to its end, or while he gets what they have brought.
class EndingPopup : public UIPopup {
 public:
  void OnViewReady() override;
  void OnLeft() override;

 protected:
  virtual const LiveEvent* EndsWith() { return nullptr; }  // the event that it belongs to
  // Shows what changes. Called when the window has opened, at each change of its event, and when a time of it is over.
  virtual void Refresh() {}
  // Starts its countdown. Called at each change, too: the event may have been given more time, or less.
  virtual void ShowTime() {}
  // Whether it is still of use at that time of the server's clock, in ms. Else: until the rewards of its event lapse.
  virtual bool Outlives(uint64_t now);
  virtual void OnOver();  // instead: for who shows something else then
  // Grants and shows what still waits in it; false: nothing does. Called when he closes it in the claim time, in the
  // last moment of that, and when he puts the device away, since that may sleep through the last moment. So it is also
  // called after a button that claims. What he can still play on with goes on. The window that shows it gets a copy of
  // `turn_`.
  virtual bool PayLast() { return false; }
  static constexpr int64_t kLastMoment = 2500;  // ms

 private:
  void OnPause(bool paused);
  void OnChange(const ActivityUpdateEvent& change);
  void Look();
  bool IsPlayed() { return EndsWith() && EndsWith()->LeftMs() > 0; }
  bool IsClaimTime();
  bool IsLastMoment();
  bool over_ = false, played_ = false, away_ = false;
};
