#include "liveops/offers/screw_chances/wheel_popup.h"

using namespace engine;

void WheelPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  wheel_ = AddChildView<LuckyWheel>(place_);
  Refresh();
}
void WheelPopup::Refresh() {
  if (auto gifts = Gifts(); !gifts.empty()) wheel_->Show(gifts);
  play_->SetInteractable(ShowCount());
}
Task<> WheelPopup::OnPlay() {
  play_->SetInteractable(false);
  if (const auto slot = co_await Turn()) {
    ShowCount();
    co_await wheel_->TurnTo(*slot);
    wheel_->Fly(*slot);
    OnTurned();
    co_await Seconds(0.6f);
  }
  Refresh();
}
