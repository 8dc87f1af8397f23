#include "liveops/framework/event_popup.h"

void EventPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  if (!time_) return;
  if (Event().LeftMs() > 0)
    time_->Until(int64_t(Event().Run().end), {this, &EventPopup::OnOver});
  else
    OnOver();
}
void EventPopup::OnOver() { time_->Until(int64_t(Event().Run().rewardEnd)); }
