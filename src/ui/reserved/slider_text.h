#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"

// A progress bar that runs to its new value, with the numbers on it. It stands on the slider; its text is the label
// "Text".
class CKSlider : public engine::Component {
 public:
  engine::Setting<bool> PercentText{false};  // "62%" in place of "31/50"

  // In no time: at once. The callback comes once, when the bar is there.
  void SetSliderValue(float targetValue, float lmitValue, float animTime = 0,
                      engine::Callback<void()> animEndCallback = nullptr);
  float Value() const { return value_; }

 private:
  void Show(float value);
  float value_ = 0, limit_ = 1;
};
