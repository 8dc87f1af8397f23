#include "liveops/framework/event_popup.h"

#include "assets/helpers/time_text.h"

void EventPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  OnViewUpdate(0);
}
void EventPopup::OnViewUpdate(float deltaTime) {
  UIPopup::OnViewUpdate(deltaTime);
  const int64_t left = Event().InReward() ? Event().RewardLeftMs() : Event().LeftMs();
  if (time_ && std::exchange(shown_, left / 1000) != left / 1000)
    time_->SetText(CommonUtils::FormatLongToTimeStr(left, false));
}
