#pragma once
#include <memory>
#include "engine/scene/node.h"

namespace engine {
class Material;
}

// Small components that templates add.

// Lets clips rotate its node: they change the three angles.
class QuaternionExt : public engine::Component {
 public:
  engine::Setting<engine::Vec3> UIRotation;  // degrees
  void OnFrame(float) override { node()->SetAngles(UIRotation); }
};

// Advances the time "u_time" in the water material of its node.
class SuperCellWater : public engine::Component {
 public:
  void OnStarted() override;
  void OnPhysics(float delta) override;

 private:
  std::shared_ptr<engine::Material> mMateiral_;
  float time_ = 0;
};

// Marks effects that are shown on a screen. It has nothing to do, because everything below a canvas follows its order
// automatically.
class ParticalOrderInLayer : public engine::Component {
 public:
  void RefreshSortingOrder() {}
};

class ParticleActive : public engine::Component {};
