#include "liveops/framework/event_popup.h"

#include "core/services/server_time_service.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"

void EventPopup::OnViewOpen(ViewParam param) {
  EndingPopup::OnViewOpen(std::move(param));
  ShowTime();
}
// Asks the event, because some override LeftMs() to keep the times of the run that the player takes part in.
void EventPopup::ShowTime() {
  if (const int64_t left = Event().LeftMs(); time_ && left > 0)
    time_->Until(int64_t(ServerTime::Get().NowMs()) + left, {this, &EventPopup::ShowOver});
  else if (time_)
    ShowOver();
}
void EventPopup::ShowOver() { time_->SayOver(); }
void EventPopup::SetHeight(float height) {
  auto& frame = engine::RectOf(SceneObject()->Find("Root"));
  frame.SetSizeDelta({frame.SizeDelta().x, height});
}
