#include "ui/widgets/long_press.h"

#include <algorithm>

using namespace engine;

GAME_COMPONENT(TMButton);
GAME_COMPONENT(TMSlider);

void TMButton::OnPress(const Touch& touch) {
  Button::OnPress(touch);
  if (!*interactable) return;
  pointerDownTimer_ = 0;
  isLongPressBegin_ = false;
}
void TMButton::OnRelease(const Touch& touch) {
  Button::OnRelease(touch);
  pointerDownTimer_ = -1;
  ShowHold(0);
}
void TMButton::OnDisabled() {
  Button::OnDisabled();
  pointerDownTimer_ = -1;
  ShowHold(0);
}
void TMButton::OnFrame(float delta) {
  if (pointerDownTimer_ < 0) return;
  pointerDownTimer_ += delta;
  if (hasLongPressAnimation && !isLongPressBegin_ && pointerDownTimer_ >= longPressBeginTime) {
    isLongPressBegin_ = true;
    onLongPressAnimation();
  }
  ShowHold((pointerDownTimer_ - longPressBeginTime) / std::max(0.01f, longPressThreshold - longPressBeginTime));
  if (pointerDownTimer_ < longPressThreshold) return;
  pointerDownTimer_ = -1;
  ShowHold(0);
  onLongPress();
}
void TMButton::ShowHold(float part) {
  if (auto hold = hasLongPressAnimation ? node()->Find<Image>("Hold") : nullptr)
    hold->SetPart(std::clamp(part, 0.f, 1.f));
}

void TMSlider::OnPress(const Touch& touch) {
  if (!*ignorePoint) Slider::OnPress(touch);
}
void TMSlider::OnDrag(const Touch& touch) {
  Slider::OnDrag(touch);
  onDrag(touch);
}
