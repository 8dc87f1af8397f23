#pragma once
#include "engine/scene/node.h"

// Small behaviours for nodes in templates.

// Follows the position of the reference.
class PositionFollower : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> reference;
  void OnFrame(float) override;
};

// Deactivates its node when the reference is near or gone. It never activates the node again.
class DistanceWatcher : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> reference;
  void OnFrame(float) override;
};

// Sets the scale on screens with the proportions of a tablet.
class iPadAdapter : public engine::Component {
 public:
  engine::Setting<float> scale{0};
  void OnCreated() override;
};

// Scales from `min` on a screen with an aspect ratio of 2 to `max` at 2.24, and beyond that on longer ones. Tablets use
// `max`.
class UITransformScaleAdapter : public engine::Component {
 public:
  engine::Setting<float> min{0}, max{0};
  void OnEnabled() override;
};
