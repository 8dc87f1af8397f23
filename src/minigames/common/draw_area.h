#pragma once
#include "engine/object/callback.h"
#include "engine/ui/touch.h"

// The way of one finger over a board, in the units of this node: from a press that reached it until the finger leaves
// the screen. Whoever presses a notice above it draws nothing.
class DrawArea : public engine::Component, public engine::TouchHandler {
 public:
  engine::Callback<void(engine::Vec2)> pressed, moved;
  engine::Callback<void()> lifted;
  void Forget() { finger_ = -1; }  // it means nothing any more

  // Where nobody draws, a tap on a button that lies here may slip.
  uint32_t Wants() const override { return moved ? kPress | kDrag : kPress; }
  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch& touch) override;
  void OnDrag(const engine::Touch& touch) override;
  void OnFrame(float) override;

 private:
  void Lift();
  engine::Vec2 Local(const engine::Touch& touch) const;
  int finger_ = -1;
};
