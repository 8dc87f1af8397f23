#pragma once
#include "liveops/framework/live_event.h"
#include "ui/popup.h"

struct ActivityUpdateEvent;

// Base class of windows that are only of use for a limited time: those of live events and of temporary offers. When the
// time is over, they say so and close, but never during a payment or while the player is shown a reward. The time left
// decides, not LiveEvent::IsOpen(), because a purchase may close the event early.
class EndingPopup : public UIPopup {
 public:
  void OnViewReady() override;
  void OnLeft() override;

 protected:
  virtual const LiveEvent* BelongsTo() { return nullptr; }  // null: to no event
  // Updates what the window shows. Called when it has opened, whenever its event changes, and when the event ends and
  // only its rewards remain.
  virtual void Refresh() {}
  // Starts the countdown. Also called whenever the event changes, because its end may have moved.
  virtual void ShowTime() {}
  // Returns true if the window is still of use at this server time, in ms. By default, that is until the event's
  // rewards expire, or always if there is no event.
  virtual bool IsUsefulAt(uint64_t now);
  virtual void OnOver();  // says that the time is over and closes; override it to show something else
  // Grants and shows the rewards that still wait in the window. Returns false if there are none. While the event's
  // rewards can be claimed, this is called when the player closes the window (even with a button that has just claimed
  // them), in the last moment, and when the game is paused, because the device may sleep through the last moment. Don't
  // take anything that the player can still use in the event. Pass a copy of `turn_` to the window that shows the
  // rewards.
  virtual bool PayLast() { return false; }
  virtual bool IsLastMoment();                  // override it if the rewards expire earlier than those of the event
  static constexpr int64_t kLastMoment = 2500;  // ms before the rewards expire

 private:
  void OnPause(bool paused);
  void OnChange(const ActivityUpdateEvent& change);
  void CheckEnd();
  bool IsClosing();  // it is still seen, but new tables may no longer fit what it shows
  bool IsPlayed() { return BelongsTo() && BelongsTo()->LeftMs() > 0; }
  bool IsClaimTime();
  bool over_ = false, played_ = false, away_ = false;
};
