#pragma once
#include <memory>
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/draw/texture.h"

namespace engine {

// A stream or burst of small pictures, described by its settings. Lengths are in the node's units; with `world`, `size`
// and `gravity` are in the world's.
class Particles : public Drawable {
 public:
  Setting<std::shared_ptr<const Sprite>> sprite;  // null: small squares
  Setting<bool> plays{true};                      // starts when it is enabled
  Setting<bool> loop{true};
  Setting<float> duration{1};      // seconds of a round
  Setting<float> rate{10};         // particles per second
  Setting<int32_t> burst{0};       // particles at the start of each round
  Setting<int32_t> most{200};      // particles at the same time
  Setting<Vec2> life{Vec2{1, 1}};  // seconds; minimum and maximum, as in the other ranges
  Setting<Vec2> speed{Vec2{100, 100}};
  Setting<Vec2> angle{Vec2{0, 360}};   // of the direction, in degrees; 90 is up
  Setting<Vec2> from_box{Vec2{0, 0}};  // the size of the area in which they start
  Setting<Vec2> gravity{Vec2{0, 0}};
  Setting<float> drag{0};  // the fraction of the speed that is lost per second
  Setting<Vec2> size{Vec2{20, 20}};
  Setting<float> end_size{1};      // a factor for the size, reached at the end of a life
  Setting<Vec2> spin{Vec2{0, 0}};  // degrees per second
  Setting<Color> color;
  Setting<Color> other;  // with `mixes`, each has a colour between `color` and this one
  Setting<bool> mixes{false};
  Setting<float> fade{0.3f};  // the last part of a life, 0 to 1, in which it fades
  Setting<bool> glow{false};
  Setting<bool> unscaled{false};
  Setting<bool> world{false};  // true: particles stay in their place when the node moves

  void Play(bool below = true);
  void Stop(bool below = true);  // existing particles live on to their end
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
  void Add(Vec2 shift);  // shift: in the world
  std::vector<Particle> all_;
  float time_ = 0, due_ = 0;
  Vec2 was_;  // the node's position in the last frame
  bool playing_ = false, emits_ = true;
};

}  // namespace engine
