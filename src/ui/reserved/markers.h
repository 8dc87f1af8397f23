#pragma once
#include <memory>
#include "engine/scene/node.h"

namespace engine {
class Material;
}

// Small behaviours that templates add.

// Turns its node as a clip says: clips change the three angles.
class QuaternionExt : public engine::Component {
 public:
  engine::Setting<engine::Vec3> UIRotation;  // degrees
  void OnFrame(float) override { node()->SetAngles(UIRotation); }
};

// Runs the clock "u_time" of the water that its node shows.
class SuperCellWater : public engine::Component {
 public:
  void OnStarted() override;
  void OnPhysics(float delta) override;

 private:
  std::shared_ptr<engine::Material> mMateiral_;
  float time_ = 0;
};

// Marks effects that lie over a screen. Whatever is drawn below a canvas follows its order by itself.
class ParticalOrderInLayer : public engine::Component {
 public:
  void RefreshSortingOrder() {}
};

class ParticleActive : public engine::Component {};
