#pragma once
#include <memory>
#include <vector>
#include "engine/scene/node.h"

namespace engine {

class Body;
class PhysicsWorld;
struct MeshShape;

enum class BodyKind : uint8_t {
  Dynamic,    // falls and is pushed
  Static,     // never moves by itself
  Kinematic,  // moved by code, pushes others
};
bool ParseSetting(std::string_view text, BodyKind& kind);

enum class ShapeKind : uint8_t { Box, Sphere, Capsule };
bool ParseSetting(std::string_view text, ShapeKind& kind);

// A part of a body's form. Stands on the body's node or below it; scales are baked in when the body starts.
class Shape : public Component {
 public:
  Setting<ShapeKind> kind{ShapeKind::Box};
  Setting<Vec3> center;
  // Box: its edges; sphere: x is the radius; capsule: radius and whole height along y. Left alone: the form of the
  // solid thing that the node shows, else 1 everywhere.
  Setting<Vec3> size;
  // In place of all that: the hull of a solid thing. Costs several times what a box does. Rays meet the thing itself.
  std::shared_ptr<const MeshShape> mesh;
};

// Moves its node by the laws of physics. Create a body where it belongs. A node moved by code takes its body along at
// once, and every query of the same frame sees it there. Scaling a node changes its looks alone, until Refit().
class Body : public Component {
 public:
  Body();
  ~Body() override;
  // All of these may change while it runs.
  Setting<BodyKind> kind{BodyKind::Dynamic};
  Setting<float> mass{1};
  Setting<float> friction{0.5f}, bounce{0};
  Setting<float> drag{0}, turn_drag{0.05f};

  void SetWorld(Ref<PhysicsWorld> world);  // none: the main one
  void Refit();                            // takes the form of its shapes and scales anew; wakes what lies around it
  void UseGravity(bool use);
  void SetCollides(bool collides);  // off: falls through everything, and rays pass through it
  void Sleep();
  void Wake();
  bool Sleeping() const;

  // Each acts during the next step and wakes the body.
  void Push(Vec3 force);
  void Accelerate(Vec3 acceleration);  // whatever its mass
  void Twist(Vec3 torque);
  void Explode(float power, Vec3 center, float radius);  // falls off evenly to nothing at the radius

  Vec3 Velocity() const;
  void SetVelocity(Vec3 velocity);
  Vec3 TurnSpeed() const;  // degrees a second
  void SetTurnSpeed(Vec3 degrees);
  Bounds WorldBounds() const;
  Vec3 Nearest(Vec3 point) const;  // of its form to a point; of things with a mesh that of the hull

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class PhysicsWorld;
  struct Solid;
  void Weigh();
  std::unique_ptr<Solid> solid_;
  Ref<PhysicsWorld> world_;
  PhysicsWorld* within_ = nullptr;  // also when its life is over: it lets go of its bodies at the end of the frame
  bool gravity_ = true, collides_ = true;
};

struct RayHit {
  Ref<Body> body;
  Vec3 point, normal;
  float distance = 0;
  explicit operator bool() const { return bool(body); }
};

// A space of its own in which bodies meet. Layers that don't collide pass through each other.
class PhysicsWorld : public Object {
 public:
  static PhysicsWorld& Main();
  PhysicsWorld();
  ~PhysicsWorld() override;

  void SetGravity(Vec3 gravity);
  void SetLayersCollide(int a, int b, bool collide);
  // The nearest. Of things with a mesh that is what is seen there; a ray that just misses them all takes the first
  // hull.
  RayHit Ray(Vec3 from, Vec3 direction, float length, uint32_t layers = ~0u);
  // Each body on the way once, the nearest first. Of things with a mesh only those that are seen there.
  std::vector<RayHit> RayAll(Vec3 from, Vec3 direction, float length, uint32_t layers = ~0u);
  std::vector<Ref<Body>> InBox(Vec3 center, Vec3 half, Quat turn = {}, uint32_t layers = ~0u);  // also partly
  void StepBy(float seconds);

  // While it lives, the world stands still unless code steps it.
  class ManualStep {
   public:
    explicit ManualStep(Ref<PhysicsWorld> world) : world_(world) { ++world_->manual_; }
    ManualStep(const ManualStep&) = delete;
    ~ManualStep() {
      if (world_) --world_->manual_;
    }

   private:
    Ref<PhysicsWorld> world_;
  };

 private:
  friend class Body;
  void Follow();  // bodies whose nodes were moved by code
  void Glide();
  void Add(Body& body);
  void Remove(Body& body);
  template <class F>
  void AlongRay(Vec3 from, Vec3 way, uint32_t layers, F&& met);
  struct Space;
  std::unique_ptr<Space> space_;
  int manual_ = 0;
};

}  // namespace engine
