#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"

// A progress bar that moves to its new value and shows the numbers. Belongs on the slider; the text is its label
// "Text".
class CKSlider : public engine::Component {
 public:
  engine::Setting<bool> PercentText{false};  // "62%" in place of "31/50"

  // Without animTime, the bar jumps there. The callback is called when the bar has arrived, unless another call has
  // replaced this one.
  void SetSliderValue(float targetValue, float lmitValue, float animTime = 0,
                      engine::Callback<void()> animEndCallback = nullptr);
  float Value() const { return value_; }

 private:
  void Show(float value);
  float value_ = 0, limit_ = 1;
};
