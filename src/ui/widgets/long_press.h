#pragma once
#include "engine/ui/button.h"

// A button that also detects long presses. The normal click still follows.
class TMButton : public engine::Button {
 public:
  engine::Setting<float> longPressThreshold{1};        // seconds
  engine::Setting<bool> hasLongPressAnimation{false};  // fills the picture "Hold" until the long press
  engine::Setting<float> longPressBeginTime{0.1f};     // seconds until the animation may begin

  engine::Event<> onLongPress;  // once per press
  engine::Event<> onLongPressAnimation;

  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch& touch) override;
  void OnDisabled() override;
  void OnFrame(float delta) override;

 private:
  void ShowHold(float part);
  float pointerDownTimer_ = -1;  // negative: not pressed
  bool isLongPressBegin_ = false;
};

// A slider that reports drags.
class TMSlider : public engine::Slider {
 public:
  engine::Setting<bool> ignorePoint{false};  // a press on the bar doesn't move it there
  engine::Callback<void(const engine::Touch&)> onBeginDrag, onEndDrag, onDrag;

  void OnPress(const engine::Touch& touch) override;
  void OnDragBegin(const engine::Touch& touch) override { onBeginDrag(touch); }
  void OnDrag(const engine::Touch& touch) override;
  void OnDragEnd(const engine::Touch& touch) override { onEndDrag(touch); }
};
