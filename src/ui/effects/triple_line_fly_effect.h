#pragma once
#include "engine/scene/node.h"

// Three trails that start at a burst, take different paths and meet at the target.
class TripleLineFlyEffect : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> vfx1, vfx2, vfx3;
  engine::Setting<engine::Ref<engine::Node>> boomVfx;  // may be null
  engine::Setting<float> speed{15};                    // world units per second

  float DoMoveAnimation(engine::Vec3 srcPos, engine::Vec3 destPos);  // returns the duration in seconds

 private:
  static void MoveAlongBezier(float duration, engine::Ref<engine::Node> obj, engine::Vec3 startPos, engine::Vec3 endPos,
                              engine::Vec3 controlPointOffset);
};
