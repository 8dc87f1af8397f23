#pragma once
#include <string>
#include "engine/motion/skeleton.h"

// Small players that templates carry beside an effect or a figure.

// Plays the particles on its node and below, and gives the node back to its pool after a while.
class ParticleSystemDestroyer : public engine::Component {
 public:
  void DelayRecycle(float seconds);
};

// An entrance and then a loop, each time the figure is shown.
class SkeletalAnimatorTwoStep : public engine::Component {
 public:
  engine::Setting<std::string> firstStep{"appear"}, secondStep{"loop"};
  void OnEnabled() override;
};

// While its figure isn't drawn, it still moves, but only every other frame.
class SkeletonAnimOptimize : public engine::Component {
 public:
  void OnFrame(float delta) override;

 private:
  float waited_ = 0;
  bool skips_ = false;
};
