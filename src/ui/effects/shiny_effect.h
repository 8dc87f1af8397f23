#pragma once
#include <memory>
#include "engine/ui/graphic.h"

namespace engine {
class SpriteRenderer;
}

// A band of light that sweeps over what the same node shows: a picture, a text, or a picture of a scene.
class ShinyEffect : public engine::Component {
 public:
  engine::Setting<bool> plays{true};    // by itself; off: code or a clip moves the location
  engine::Setting<float> seconds{3};    // of a sweep
  engine::Setting<float> pause{0.5f};   // after it
  engine::Setting<float> location{0};   // of the band, from 0 beyond the left edge to 1 beyond the right one
  engine::Setting<float> width{0.14f};  // a part of the node's
  engine::Setting<float> rotation{20};  // degrees
  engine::Setting<float> brightness{0.55f};
  engine::Setting<float> dark{1};  // how much of it dark parts take: 0 leaves outlines alone
  engine::Setting<engine::Color> color;

  void Restart() { time_ = 0; }
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame(float delta) override;

 private:
  engine::Ref<engine::Graphic> graphic_;
  engine::Ref<engine::SpriteRenderer> sprite_;
  std::shared_ptr<engine::Material> material_, before_;
  float time_ = 0;
};
