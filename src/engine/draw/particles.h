#pragma once
#include <memory>
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/draw/texture.h"

namespace engine {

// A stream or burst of small pictures, described by its settings. All sizes are the node's units.
class Particles : public Drawable {
 public:
  Setting<std::shared_ptr<const Sprite>> sprite;  // none: small squares
  Setting<bool> plays{true};                      // from the start
  Setting<bool> loop{true};
  Setting<float> duration{1};      // of a round
  Setting<float> rate{10};         // a second
  Setting<int32_t> burst{0};       // at the start of each round
  Setting<int32_t> most{200};      // at once
  Setting<Vec2> life{Vec2{1, 1}};  // seconds, from and to
  Setting<Vec2> speed{Vec2{100, 100}};
  Setting<Vec2> angle{Vec2{0, 360}};   // of the direction; 90 is up
  Setting<Vec2> from_box{Vec2{0, 0}};  // they start somewhere in it
  Setting<Vec2> gravity{Vec2{0, 0}};
  Setting<float> drag{0};  // part of the speed that a second takes
  Setting<Vec2> size{Vec2{20, 20}};
  Setting<float> end_size{1};      // a factor at the end of a life
  Setting<Vec2> spin{Vec2{0, 0}};  // degrees a second
  Setting<Color> color;
  Setting<Color> other;  // each takes a colour between the two
  Setting<bool> mixes{false};
  Setting<float> fade{0.3f};  // the last part of a life in which it fades
  Setting<bool> glow{false};
  Setting<bool> unscaled{false};
  Setting<bool> world{false};  // they stay behind when the node moves

  void Play(bool below = true);
  void Stop(bool below = true);  // those that live go on to their end
  void Clear();
  void SetEmits(bool emits) { emits_ = emits; }
  bool Alive() const { return playing_ || !all_.empty(); }
  void Burst(int count);

  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame(float) override;
  void Paint(Painter& painter) override;

 private:
  struct Particle {
    Vec2 at, speed;
    float age, life, size, turn, spin;
    Color color;
  };
  void Add(Vec2 shift);  // in the world
  std::vector<Particle> all_;
  float time_ = 0, due_ = 0;
  Vec2 was_;  // in the last frame
  bool playing_ = false, emits_ = true;
};

}  // namespace engine
