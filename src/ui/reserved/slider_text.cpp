/*
 * Counts the bar and its label towards a target value, or jumps there without a time. Both ways
 * end in Show, which stores the value, so a replaced count continues from what is visible.
 */
#include "ui/reserved/slider_text.h"

#include <algorithm>
#include <cmath>

#include "config/filled_text.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"

using namespace engine;

GAME_COMPONENT(CKSlider);

namespace {
constexpr float kLeastShown = 0.07f;  // the least that a bar shows if it isn't empty
}

void CKSlider::SetSliderValue(float targetValue, float lmitValue, float animTime, Callback<void()> animEndCallback) {
  KillTweens(this);
  limit_ = lmitValue;
  if (animTime <= 0) {
    Show(targetValue);
    return animEndCallback();
  }
  Count(value_, targetValue, animTime, {this, &CKSlider::Show}).SetTarget(this).OnComplete(std::move(animEndCallback));
}
void CKSlider::Show(float value) {
  value_ = value;
  float part = limit_ > 0 ? std::clamp(value / limit_, 0.f, 1.f) : 0;
  // With 1 of 50, the part is 0.02: the bar shows 0.07, while the label still says 1/50 or 2%. The
  // label adds 0.001 so that a product just under a whole number isn't cut to the one below.
  if (auto slider = node()->Get<Slider>()) slider->SetValue(part > 0 ? std::max(part, kLeastShown) : 0);
  if (auto text = node()->Find<Label>("Text"))
    text->SetText(*PercentText ? Percent(int32_t(part * 100 + 0.001f))
                               : Format("{0}/{1}", int32_t(std::floor(value)), int32_t(limit_)));
}
