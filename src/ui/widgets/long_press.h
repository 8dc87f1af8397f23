#pragma once
#include "engine/ui/button.h"

// A button that also knows long presses. The ordinary click still comes.
class TMButton : public engine::Button {
 public:
  engine::Setting<float> longPressThreshold{1};  // seconds
  engine::Setting<bool> hasLongPressAnimation{false};
  engine::Setting<float> longPressBeginTime{0.1f};  // then the animation may begin

  engine::Event<> onLongPress;  // once a press
  engine::Event<> onLongPressAnimation;

  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch& touch) override;
  void OnDisabled() override;
  void OnFrame(float delta) override;

 private:
  float pointerDownTimer_ = -1;  // less than 0: nobody presses
  bool isLongPressBegin_ = false;
};

// A slider that tells of drags.
class TMSlider : public engine::Slider {
 public:
  engine::Setting<bool> ignorePoint{false};  // a press on the bar doesn't move it there
  engine::Callback<void(const engine::Touch&)> onBeginDrag, onEndDrag, onDrag;

  void OnPress(const engine::Touch& touch) override;
  void OnDragBegin(const engine::Touch& touch) override { onBeginDrag(touch); }
  void OnDrag(const engine::Touch& touch) override;
  void OnDragEnd(const engine::Touch& touch) override { onEndDrag(touch); }
};
