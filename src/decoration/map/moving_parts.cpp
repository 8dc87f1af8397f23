// What moves at buildings of the home world: content/Prefabs/Decoration/ says where.
#include <cmath>

#include "engine/data/random.h"
#include "engine/scene/node.h"

using namespace engine;

namespace {

constexpr float kRound = 6.2831853f;

// Sails and wheels.
class Turning : public Component {
 public:
  Setting<float> turns{-30};  // degrees a second
  void OnFrame(float delta) override { node()->SetAngles({0, 0, angle_ = std::fmod(angle_ + turns * delta, 360.f)}); }

 private:
  float angle_ = 0;
};
GAME_COMPONENT(Turning);

// Moves what it stands on, each at a time of its own.
class Swaying : public Component {
 public:
  Setting<float> lift{0};  // up and down, so far
  Setting<float> lean{0};  // to both sides, in degrees
  Setting<float> seconds{4};
  void OnCreated() override { at_ = Chance().Range(0.f, kRound); }
  void OnFrame(float delta) override {
    at_ = std::fmod(at_ + delta * kRound / std::max(*seconds, 0.1f), kRound);
    Node& thing = *node()->Parent();
    const float up = std::sin(at_) * lift;
    thing.SetPosition(thing.Position() + Vec3{0, up - up_, 0});
    up_ = up;
    thing.SetAngles({0, 0, std::cos(at_) * lean});
  }
  void OnDestroyed() override {
    auto thing = node()->Parent();
    if (!thing) return;
    thing->SetPosition(thing->Position() - Vec3{0, up_, 0});
    thing->SetAngles({});
  }

 private:
  float at_ = 0, up_ = 0;
};
GAME_COMPONENT(Swaying);

}  // namespace
