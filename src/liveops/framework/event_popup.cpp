#include "liveops/framework/event_popup.h"

#include "core/services/server_time_service.h"

// The times are the event's own: some keep those of the run that the player is in.
void EventPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  if (!time_) return;
  if (const int64_t left = Event().LeftMs(); left > 0)
    time_->Until(int64_t(ServerTime::Get().NowMs()) + left, {this, &EventPopup::OnEnd});
  else
    ShowRewardTime();
}
void EventPopup::OnEnd() {
  ShowRewardTime();
  OnOver();
}
void EventPopup::ShowRewardTime() { time_->Until(int64_t(ServerTime::Get().NowMs()) + Event().RewardLeftMs()); }
