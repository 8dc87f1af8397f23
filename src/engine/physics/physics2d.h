#pragma once
#include <memory>
#include <span>
#include <vector>
#include "engine/object/event.h"
#include "engine/physics/physics.h"

namespace engine {

class World2D;

// A flat body. Its node moves and turns in the plane; z stays as it is.
class Body2D : public Component {
 public:
  Body2D();
  ~Body2D() override;
  Setting<BodyKind> kind{BodyKind::Dynamic};
  Setting<float> density{1}, friction{0.3f}, bounce{0}, drag{0}, turn_drag{0};
  Setting<float> radius{0};  // a circle; 0: the outlines count
  Setting<Vec2> center;
  Setting<bool> trigger{false};  // is met, but stops nobody

  // Set the form before the body starts or while it runs. The node's scale is baked in.
  void SetOutlines(std::vector<std::vector<Vec2>> outlines);  // every second one inside another is a hole
  void SetTrigger(bool on);                                   // what rested on it wakes and falls
  void SetWorld(Ref<World2D> world);                          // none: the main one
  // Hangs this running body on another one, around that one's place: they no longer push each other. Ends with either
  // of them. Friction slows the swing, for each unit of this body's weight.
  void TurnAbout(Ref<Body2D> pin, float friction = 0);

  Event<Ref<Body2D>> Met, Parted;  // told after the step, never in the middle of it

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
  World2D* within_ = nullptr;  // also when its life is over
};

class World2D : public Object {
 public:
  static World2D& Main();
  World2D();
  ~World2D() override;
  void SetGravity(Vec2 gravity);
  void SetLayersCollide(int a, int b, bool collide);
  // Off: fast bodies may pass through thin ones, and heaps of panels take a tenth of the time.
  void SetContinuous(bool continuous);
  // Fill the results in no order and answer how many there are, at most as many as fit.
  size_t At(Vec2 point, std::span<Ref<Body2D>> results, uint32_t layers = ~0u);
  size_t Touching(Vec2 center, float radius, std::span<Ref<Body2D>> results, uint32_t layers = ~0u);
  void StepBy(float seconds);

 private:
  friend class Body2D;
  struct Space;
  void Follow();
  void Glide();
  std::unique_ptr<Space> space_;
};

}  // namespace engine
