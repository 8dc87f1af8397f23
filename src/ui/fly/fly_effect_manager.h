#pragma once
#include "core/manager.h"
#include "ui/fly/transform_fly.h"

// Flies copies of an object to a target along a curve, and follows the target if it moves.
class FlyEffectManager : public Manager<FlyEffectManager> {
 public:
  struct Flight {
    engine::Ref<engine::Node> from, to;
    engine::Ref<engine::Node> object;  // the object that flies
    engine::Ref<engine::Node> hit;     // a copy of this grows where an object lands; null: no such effect
    engine::Ref<engine::Node> parent;  // of the copies
    int32_t count = 1;                 // they land 0.15 s apart
    float duration = 0.5f;
    float scaleFrom = 1, scaleTo = 1;
    bool copies = true;    // false: the object itself flies
    bool destroys = true;  // destroys the objects when they have landed
  };
  // Returns a number of seconds after which all objects have landed. The callback is called once, after the last
  // landing and its effect.
  float Fly(const Flight& flight, engine::Callback<void()> callback = nullptr);
  float Fly(const Flight& flight, engine::Vec2 control, engine::Callback<void()> callback = nullptr);

  using ControlType = TransformFly::ControlType;
  static engine::Vec2 getControlType(ControlType side, engine::Vec2 source, engine::Vec2 target) {
    return TransformFly::getControlType(source, target, side);
  }

 private:
  void Land(const Flight& flight, engine::Ref<engine::Node> object, engine::Callback<void()> callback);
};
