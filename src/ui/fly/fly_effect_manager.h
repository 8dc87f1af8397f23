#pragma once
#include "core/manager.h"
#include "ui/fly/transform_fly.h"

// Flies copies of a thing on a bow to another thing, and follows that one when it moves.
class FlyEffectManager : public Manager<FlyEffectManager> {
 public:
  struct Flight {
    engine::Ref<engine::Node> from, to;
    engine::Ref<engine::Node> object;  // what flies
    engine::Ref<engine::Node> hit;     // a copy of it grows where one lands; none: nothing does
    engine::Ref<engine::Node> parent;  // of the copies
    int32_t count = 1;                 // 0.15 s between their landings
    float duration = 0.5f;
    float scaleFrom = 1, scaleTo = 1;
    bool copies = true;    // false: the object itself flies
    bool destroys = true;  // what has landed
  };
  // Answers the seconds until all is over. The callback comes once, when the last one has landed.
  float Fly(const Flight& flight, engine::Callback<void()> callback = nullptr);
  float Fly(const Flight& flight, engine::Vec2 control, engine::Callback<void()> callback = nullptr);

  using ControlType = TransformFly::ControlType;
  static engine::Vec2 getControlType(ControlType side, engine::Vec2 source, engine::Vec2 target) {
    return TransformFly::getControlType(source, target, side);
  }

 private:
  void Land(const Flight& flight, engine::Ref<engine::Node> object, engine::Callback<void()> callback);
};
