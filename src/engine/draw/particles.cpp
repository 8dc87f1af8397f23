#include "engine/draw/particles.h"

#include <algorithm>
#include <cmath>

#include "engine/data/random.h"
#include "engine/draw/quads.h"
#include "engine/object/loop.h"

namespace engine {

GAME_COMPONENT(Particles);

namespace {
// Separate random numbers, so that effects never influence what happens in the game.
Random& Dice() {
  static Random dice(1);
  return dice;
}
float Between(Vec2 range) { return Dice().Range(range.x, range.y); }
}  // namespace

void Particles::OnEnabled() {
  Drawable::OnEnabled();
  if (plays) Play(false);
}
void Particles::OnDisabled() {
  Drawable::OnDisabled();
  Clear();  // a reused node must not show old particles
}
void Particles::Play(bool below) {
  playing_ = true;
  time_ = due_ = 0;
  was_ = node()->WorldPosition().xy();
  Burst(burst);
  if (!below) return;
  std::vector<Ref<Particles>> others;
  node()->CollectBelow(others);
  for (auto& p : others)
    if (p.get() != this) p->Play(false);
}
void Particles::Stop(bool below) {
  playing_ = false;
  if (!below) return;
  std::vector<Ref<Particles>> others;
  node()->CollectBelow(others);
  for (auto& p : others) p->playing_ = false;
}
void Particles::Clear() { all_.clear(); }
void Particles::Burst(int count) {
  for (int i = std::min(count, *most); i > 0 && emits_; --i) Add({});
}

void Particles::Add(Vec2 shift) {
  if (int32_t(all_.size()) >= most) return;
  Particle p;
  Vec2 box = *from_box;
  p.at = {Between({-box.x / 2, box.x / 2}), Between({-box.y / 2, box.y / 2})};
  float direction = Between(angle) / kDegrees, fast = Between(speed);
  p.speed = Vec2{std::cos(direction), std::sin(direction)} * fast;
  if (world) {
    const Mat4& place = node()->World();
    p.speed = place.Direction(Vec3(p.speed)).xy();
    p.at = place.Point(Vec3(p.at)).xy() + shift;
  }
  p.age = 0;
  p.life = std::max(Between(life), 0.01f);
  p.size = Between(size);
  p.turn = Between({0, 360});
  p.spin = Between(spin);
  if (*spin == Vec2()) p.turn = 0;
  p.color = mixes ? Lerp(*color, *other, Dice().Range(0.f, 1.f)) : *color;
  all_.push_back(p);
}

void Particles::OnFrame(float delta) {
  if (unscaled) delta = Time().realDelta;
  if (playing_) {
    time_ += delta;
    due_ = std::min(due_ + delta * *rate, float(*most));
    // With `world`, new particles are spread along the way that the node has moved.
    Vec2 now = node()->WorldPosition().xy(), way = now - was_;
    float all = std::floor(due_);
    for (float left = all - 1; left >= 0; --left, --due_)
      if (emits_) Add(way * -(left / all));
    was_ = now;
    if (time_ >= *duration) {
      if (loop) {
        time_ = std::fmod(time_, std::max(*duration, 0.01f));
        Burst(burst);
      } else {
        playing_ = false;
      }
    }
  }
  float slow = std::pow(1 - std::clamp(*drag, 0.f, 1.f), delta);
  for (Particle& p : all_) {
    p.age += delta;
    p.speed = (p.speed + *gravity * delta) * slow;
    p.at += p.speed * delta;
    p.turn += p.spin * delta;
  }
  std::erase_if(all_, [](const Particle& p) { return p.age >= p.life; });
}

void Particles::Paint(Painter& painter) {
  if (all_.empty()) return;
  const Sprite* s = (*sprite).get();
  DrawState state;
  if (s) state.texture = s->texture.get();
  if (glow) state.ink = Ink::Glow;
  Mat4 place = world ? Mat4::Placement({0, 0, node()->WorldPosition().z}, {}, {1, 1, 1}) : node()->World();
  Rect uv = s ? s->uv : Rect{0, 0, 1, 1};
  Vec2 shape = s ? s->size / std::max(s->size.x, s->size.y) : Vec2{1, 1};
  Quads quads(painter, state, place);
  for (const Particle& p : all_) {
    float part = p.age / p.life, left = 1 - part;
    Vec2 size = shape * (p.size * Lerp(1.f, *end_size, part));
    Color c = p.color;
    if (*fade > 0) c.a *= std::min(left / *fade, 1.f);
    uint32_t packed = PackColor(c);
    Vec2 turn{std::cos(p.turn / kDegrees), std::sin(p.turn / kDegrees)};
    quads.Add(p.at, turn, {-size.x / 2, -size.y / 2, size.x, size.y}, {uv, packed, packed, {}});
  }
}

}  // namespace engine
