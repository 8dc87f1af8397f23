#pragma once
#include <memory>
#include "engine/ui/graphic.h"

namespace engine {
class SpriteRenderer;
}

// A band of light that sweeps over the graphic on the same node: a picture or text of a screen, or a sprite of a scene.
class ShinyEffect : public engine::Component {
 public:
  engine::Setting<bool> plays{true};    // sweeps by itself; false: code or a clip changes `location`
  engine::Setting<float> seconds{3};    // duration of a sweep
  engine::Setting<float> pause{0.5f};   // seconds between sweeps
  engine::Setting<float> location{0};   // of the band, from 0 (beyond the left edge) to 1 (beyond the right one)
  engine::Setting<float> width{0.14f};  // relative to the node's width
  engine::Setting<float> rotation{20};  // degrees
  engine::Setting<float> brightness{0.55f};
  engine::Setting<float> softness{1};       // of the band's edges: 0 is sharp, 1 fades from the middle on
  engine::Setting<float> dark{1};           // strength on dark parts: 0 leaves outlines unlit
  engine::Setting<float> darkUpTo{0.3f};    // brightness, from 0 to 1, below which a part is dark
  engine::Setting<float> brightFrom{0.7f};  // brightness above which a part is fully lit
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
