#pragma once
#include "engine/scene/node.h"

// Small behaviours that templates hang on their nodes.

// Goes where the other one is.
class PositionFollower : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> reference;
  void OnFrame(float) override;
};

// Falls asleep when the other one comes near, or is gone. Nothing here wakes it again.
class DistanceWatcher : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> reference;
  void OnFrame(float) override;
};

// Larger or smaller on screens as square as a tablet's.
class iPadAdapter : public engine::Component {
 public:
  engine::Setting<float> scale{0};
  void OnCreated() override;
};

// From min on a screen twice as high as wide to max on one of 2.24; longer ones go beyond. Tablets take max.
class UITransformScaleAdapter : public engine::Component {
 public:
  engine::Setting<float> min{0}, max{0};
  void OnEnabled() override;
};
