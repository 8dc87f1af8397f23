#pragma once
#include "engine/motion/tween.h"

// Flies one object along a curve. Positions are in world space.
struct FlyUnit {
  engine::Vec2 from, control, place;
  engine::Ref<engine::Node> to = {};  // followed if it moves; null: flies to `place`
  float seconds = 0.5f, delay = 0;
  engine::Tween Start(engine::Ref<engine::Node> object, engine::Callback<void()> landed) const;
  static engine::Vec2 bezier(float t, engine::Vec2 from, engine::Vec2 control, engine::Vec2 to);
};

// Flies copies of an object that start together and land one after the other.
struct TransformFly {
  using Node = engine::Ref<engine::Node>;
  enum class ControlType : int32_t { Left, Right, Custom };  // the side to which the curve bends; Custom: random
  struct FlyData {
    int32_t objCount = 3;
    float duration = 0.5f;  // of the first one, in seconds
    bool scaleAnimate = false;
    float scaleTo = 1;
    ControlType controlType = ControlType::Left;
    static const FlyData defaultOne;
  };
  // Called once for each object with its index, from 0 on, when it has landed or its flight was ended early.
  using Landed = engine::Callback<void(int32_t)>;

  // These return a number of seconds after which all have landed. A copy of attachEffect, if given, is attached to each
  // object. The callback comes delayCallback seconds after a landing, or immediately if that is negative.
  static float FlyToTargetPos(engine::Vec2 from, engine::Vec2 to, Node flyPrefab, Node attachEffect, Node parent,
                              const FlyData& data, Landed callback = nullptr, float delayCallback = -1);
  static float FlyToTargetTransform(engine::Vec2 from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                    const FlyData& data, Landed callback = nullptr, float delayCallback = -1);
  static float FlyToTargetTransform(Node from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                    const FlyData& data, Landed callback = nullptr);
  // Flies the object itself, not a copy, and destroys it when it has landed.
  static float FlyToTargetPosByOne(engine::Vec2 from, engine::Vec2 to, Node flyPrefab, Node attachEffect,
                                   const FlyData& data, Landed callback = nullptr, float delayCallback = -1);

  static engine::Vec2 getControlType(engine::Vec2 source, engine::Vec2 target, ControlType side);
  static void DelayCall(float delay, Landed action, int32_t param1);
};
inline const TransformFly::FlyData TransformFly::FlyData::defaultOne{};
