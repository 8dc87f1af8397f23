#pragma once
#include "engine/motion/tween.h"

// One thing on its way over a bow. Places are of the world.
struct FlyUnit {
  engine::Vec2 from, control, place;
  engine::Ref<engine::Node> to = {};  // followed while it moves; none: it flies to the place
  float seconds = 0.5f, delay = 0;
  engine::Tween Start(engine::Ref<engine::Node> object, engine::Callback<void()> landed) const;
  static engine::Vec2 bezier(float t, engine::Vec2 from, engine::Vec2 control, engine::Vec2 to);
};

// Copies that leave together and land one after the other.
struct TransformFly {
  using Node = engine::Ref<engine::Node>;
  enum class ControlType : int32_t { Left, Right, Custom };  // where the bow swings to; custom: each time elsewhere
  struct FlyData {
    int32_t objCount = 3;
    float duration = 0.5f;  // of the first
    bool scaleAnimate = false;
    float scaleTo = 1;
    ControlType controlType = ControlType::Left;
    static const FlyData defaultOne;
  };
  // Hears the number of each that has landed, from 0 on, once each, also when something else ends its flight.
  using Landed = engine::Callback<void(int32_t)>;

  // They answer the seconds until all is over. A copy of the effect, if there is one, sticks to each. What has landed
  // is told at once, or so many seconds later.
  static float FlyToTargetPos(engine::Vec2 from, engine::Vec2 to, Node flyPrefab, Node attachEffect, Node parent,
                              const FlyData& data, Landed callback = nullptr, float delayCallback = -1);
  static float FlyToTargetTransform(engine::Vec2 from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                    const FlyData& data, Landed callback = nullptr, float delayCallback = -1);
  static float FlyToTargetTransform(Node from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                    const FlyData& data, Landed callback = nullptr);
  // The thing itself flies, and is gone when it has landed.
  static float FlyToTargetPosByOne(engine::Vec2 from, engine::Vec2 to, Node flyPrefab, Node attachEffect,
                                   const FlyData& data, Landed callback = nullptr, float delayCallback = -1);

  static engine::Vec2 getControlType(engine::Vec2 source, engine::Vec2 target, ControlType side);
  static void DelayCall(float delay, Landed action, int32_t param1);
};
inline const TransformFly::FlyData TransformFly::FlyData::defaultOne{};
