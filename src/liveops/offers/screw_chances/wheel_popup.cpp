#include "liveops/offers/screw_chances/wheel_popup.h"

#include "core/services/texts_service.h"
#include "engine/ui/graphic.h"
#include "ui/fly/fly_system.h"
#include "ui/widgets/looks.h"

using namespace engine;

void WheelPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  wheel_ = AddChildView<LuckyWheel>(place_);
  Refresh();
}
void WheelPopup::Refresh() {
  if (turning_) return;
  if (auto gifts = Gifts(); !gifts.empty()) wheel_->Show(gifts);
  const bool turns = ShowCount();
  play_->SetInteractable(turns || WhyNone());
  GreyOutUnless(*play_->node(), turns);
}
Task<> WheelPopup::OnPlay() {
  if (!ShowCount()) {
    if (const char* why = WhyNone()) FlySystem::Instance().ShowTip(Texts::Get().Get(why));
    co_return Refresh();
  }
  play_->SetInteractable(false);
  turning_ = true;
  if (const auto slot = co_await Turn()) {
    ShowCount();
    co_await wheel_->TurnTo(*slot, Rest());
    OnTurned();
    co_await Seconds(0.5f);
  }
  turning_ = false;
  Refresh();
}
