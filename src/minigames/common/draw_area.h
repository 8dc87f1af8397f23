#pragma once
#include "engine/object/callback.h"
#include "engine/ui/touch.h"

// Reports the path of one finger over a board, in the coordinates of this node: from a press that hits the board until
// the finger leaves the screen. A press on a notice above the board draws nothing.
class DrawArea : public engine::Component, public engine::TouchHandler {
 public:
  engine::Callback<void(engine::Vec2)> pressed, moved;
  engine::Callback<void()> lifted;

  // Only boards on which the player draws take drags. On others, a tap on a button still counts if the finger slips a
  // bit.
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
