#pragma once
#include "engine/scene/node.h"

// Three trails that set off from a burst, on ways of their own, and meet again.
class TripleLineFlyEffect : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> vfx1, vfx2, vfx3;
  engine::Setting<engine::Ref<engine::Node>> boomVfx;  // there may be none
  engine::Setting<float> speed{15};                    // units of the world a second

  float DoMoveAnimation(engine::Vec3 srcPos, engine::Vec3 destPos);  // answers the seconds that it takes

 private:
  static void MoveAlongBezier(float duration, engine::Ref<engine::Node> obj, engine::Vec3 startPos, engine::Vec3 endPos,
                              engine::Vec3 controlPointOffset);
};
