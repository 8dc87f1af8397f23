#pragma once
#include <memory>
#include <span>
#include <vector>
#include "engine/object/event.h"
#include "engine/physics/physics.h"

namespace engine {

class World2D;

// A 2D body. Its node moves and turns in the x-y plane; its z doesn't change.
class Body2D : public Component {
 public:
  Body2D();
  ~Body2D() override;
  Setting<BodyKind> kind{BodyKind::Dynamic};
  Setting<float> density{1}, friction{0.3f}, bounce{0}, drag{0}, turn_drag{0};
  Setting<float> radius{0};  // above 0: the body is a circle; 0: it has outlines
  Setting<Vec2> center;
  Setting<bool> trigger{false};  // raises Met and Parted, but other bodies pass through it

  // The form may be set before or after the body is enabled. It is scaled like the node.
  void SetOutlines(std::vector<std::vector<Vec2>> outlines);  // nested ones alternate between area and hole
  void SetTrigger(bool on);                                   // wakes the bodies that touch it, so that they fall
  void SetWorld(Ref<World2D> world);                          // null: the main one
  // Hangs this body on another one, so that it swings around that one's position. Both must be enabled. They no longer
  // push each other. This ends when one of them is disabled. `friction` slows the swing: it is the torque for each unit
  // of this body's mass.
  void TurnAbout(Ref<Body2D> pin, float friction = 0);

  Event<Ref<Body2D>> Met, Parted;  // raised after the step, never during it

  void Push(Vec2 force);
  void SetVelocity(Vec2 velocity);
  Vec2 Velocity() const;
  void Wake();
  bool Sleeping() const;
  bool Contains(Vec2 world) const;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class World2D;
  struct Solid;
  void Build();
  std::unique_ptr<Solid> solid_;
  std::vector<std::vector<Vec2>> outlines_;
  Ref<World2D> world_;
  World2D* within_ = nullptr;  // unlike world_, stays valid until the world is freed
};

class World2D : public Object {
 public:
  static World2D& Main();
  World2D();
  ~World2D() override;
  void SetGravity(Vec2 gravity);
  void SetLayersCollide(int a, int b, bool collide);
  // Without continuous collisions, fast bodies may pass through thin ones, but heaps of panels take a tenth of the
  // time.
  void SetContinuous(bool continuous);
  // Fill `results` with the bodies there, in any order, and return how many they have filled in. If there are more than
  // fit, the others are left out.
  size_t At(Vec2 point, std::span<Ref<Body2D>> results, uint32_t layers = ~0u);
  size_t Touching(Vec2 center, float radius, std::span<Ref<Body2D>> results, uint32_t layers = ~0u);
  void StepBy(float seconds);

 private:
  friend class Body2D;
  struct Space;
  void SyncFromNodes();
  void Interpolate();
  std::unique_ptr<Space> space_;
};

}  // namespace engine
