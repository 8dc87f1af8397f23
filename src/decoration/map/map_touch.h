#pragma once
#include "engine/object/event.h"
#include "engine/ui/touch.h"

class PinchMapComponent;

// Takes the touches that no screen handles, on a node behind all screens. Moves the map, and reports taps and long
// presses.
class MapTouch : public engine::Component, public engine::TouchHandler {
 public:
  engine::Ref<PinchMapComponent> map;
  engine::Callback<bool()> listens;  // returns false while touches are ignored

  // Their positions are in pixels.
  engine::Event<engine::Vec2> Tapped;
  engine::Event<engine::Vec2> Holding;  // the finger has rested for a while
  engine::Event<engine::Vec2> Held;     // it has rested long enough for a long press
  engine::Event<> Released;

  uint32_t Wants() const override { return kPress | kClick | kDrag | kScroll; }
  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch&) override { LetGo(); }
  void OnClick(const engine::Touch& touch) override;
  void OnDrag(const engine::Touch& touch) override;
  void OnScroll(engine::Vec2 steps) override;
  void OnFrame(float) override;
  void OnDisabled() override { LetGo(); }

 private:
  void LetGo();
  std::vector<engine::Touch> Fingers() const;  // those on the map and on its overlays
  double since_ = -1;                          // time of the press, in real time; below 0: none
  bool holding_ = false, held_ = false;
  engine::Vec2 at_;
  float apart_ = 0;  // distance of two fingers in the last frame
};
