#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/scroll_view.h"

// Takes touches without showing anything.
class CKEmptyRaycast : public engine::TouchField {};

// An invisible hot spot that is clicked by its CKScrollView.
class CKEmptyButton : public CKEmptyRaycast {
 public:
  engine::Event<> OnPointClick;
  void OnClick() { OnPointClick(); }
};

// A scroll view in which a press clicks all hot spots under the finger, unless it is very brief or the finger moves
// away.
class CKScrollView : public engine::ScrollView {
 public:
  engine::Callback<void()> OnTapScreen;  // on every press
  bool IsTouched = false;
  engine::Vec2 LastTouchPoint;

  uint32_t Wants() const override { return ScrollView::Wants() | kPress; }
  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch& touch) override;
  void OnPointerClick(const engine::Touch& touch);
};
