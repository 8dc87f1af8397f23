#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/scroll_view.h"

// Takes touches without showing anything.
class CKEmptyRaycast : public engine::TouchField {};

// An unseen hot spot in a CKScrollView, which clicks it.
class CKEmptyButton : public CKEmptyRaycast {
 public:
  engine::Event<> OnPointClick;
  void OnClick() { OnPointClick(); }
};

// A scroll view whose short presses click all hot spots under the finger. A brief brush or a pull doesn't.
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
