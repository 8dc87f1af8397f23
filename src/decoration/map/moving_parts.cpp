// Moving parts of buildings in the home world. The templates in content/Prefabs/Decoration/ use these components.
#include <cmath>

#include "engine/data/random.h"
#include "engine/scene/node.h"

using namespace engine;

namespace {

constexpr float kRound = 6.2831853f;

// Turns sails and wheels.
class Turning : public Component {
 public:
  Setting<float> turns{-30};  // degrees a second
  void OnFrame(float delta) override { node()->SetAngles({0, 0, angle_ = std::fmod(angle_ + turns * delta, 360.f)}); }

 private:
  float angle_ = 0;
};
GAME_COMPONENT(Turning);

// Makes the parent of its node sway. Each one starts at a random phase.
class Swaying : public Component {
 public:
  Setting<float> lift{0};  // how far it moves up and down
  Setting<float> lean{0};  // how far it leans to both sides, in degrees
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
