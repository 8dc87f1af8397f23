#pragma once
#include "engine/motion/tween.h"
#include "ui/fly/fly_effect_manager.h"

// One thing on its way over a bow. Places are of the world.
struct FlyUnit {
  engine::Vec2 from, control, place;
  engine::Ref<engine::Node> to = {};  // followed while it moves; none: it flies to the place
  float seconds = 0.5f;
  engine::Tween Start(engine::Ref<engine::Node> object, engine::Callback<void()> landed) const;
  static engine::Vec2 bezier(float t, engine::Vec2 from, engine::Vec2 control, engine::Vec2 to);
};

// Copies that leave together and land one after the other.
struct TransformFly {
  struct FlyData {
    int32_t objCount = 3;
    float duration = 0.5f;  // of the first
    bool scaleAnimate = false;
    float scaleTo = 1;
    FlyEffectManager::ControlType controlType = FlyEffectManager::ControlType::Left;
  };
  // Answers the seconds until all is over.
  static float FlyToTargetPos(engine::Vec2 from, engine::Vec2 to, engine::Ref<engine::Node> flyPrefab,
                              engine::Ref<engine::Node> parent, const FlyData& data);
};
