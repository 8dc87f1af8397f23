#pragma once
#include <string>
#include "engine/motion/skeleton.h"

// Small components that templates add to an effect or a figure.

// Plays the particles on its node and below, and returns the node to its pool after a while.
class ParticleSystemDestroyer : public engine::Component {
 public:
  void DelayRecycle(float seconds);
};

// Plays an entrance and then a loop each time the figure is enabled.
class SkeletalAnimatorTwoStep : public engine::Component {
 public:
  engine::Setting<std::string> firstStep{"appear"}, secondStep{"loop"};
  void OnEnabled() override;
};

// Keeps animating a figure whose renderer is disabled, but only in every other frame.
class SkeletonAnimOptimize : public engine::Component {
 public:
  void OnFrame(float delta) override;

 private:
  float waited_ = 0;
  bool skips_ = false;
};
