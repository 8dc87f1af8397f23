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

// A part of a body's form. It belongs on the body's node or one below it. Scales are read when the body is enabled and
// by Refit().
class Shape : public Component {
 public:
  Setting<ShapeKind> kind{ShapeKind::Box};
  Setting<Vec3> center;
  // Box: the lengths of its edges; sphere: x is the radius; capsule: x is the radius, y the whole height. If it isn't
  // set: the hull of the mesh that the node shows or, without a mesh, 1 everywhere.
  Setting<Vec3> size;
  // If set, the hull of this mesh is used instead of `kind` and `size`. It costs several times as much as a box. Rays
  // look for the mesh itself first, see PhysicsWorld::Ray().
  std::shared_ptr<const MeshShape> mesh;
};

// Moves its node by physics. Put the node in its place before adding the body. If code moves the node later, the body
// follows at once, and all queries in the same frame find it there. Scaling the node changes only its looks, until
// Refit().
class Body : public Component {
 public:
  Body();
  ~Body() override;
  // All of these may be changed at any time.
  Setting<BodyKind> kind{BodyKind::Dynamic};
  Setting<float> mass{1};
  Setting<float> friction{0.5f}, bounce{0};
  Setting<float> drag{0}, turn_drag{0.05f};

  void SetWorld(Ref<PhysicsWorld> world);  // null: the main one
  void Refit();                            // applies new shapes and scales; wakes the bodies that touch it
  void UseGravity(bool use);
  void SetCollides(bool collides);  // false: passes through everything, and rays don't hit it
  void Sleep();
  void Wake();
  bool Sleeping() const;

  // Each of these takes effect in the next step and wakes the body.
  void Push(Vec3 force);
  void Accelerate(Vec3 acceleration);  // regardless of its mass
  void Twist(Vec3 torque);
  void Explode(float power, Vec3 center, float radius);  // the power falls linearly to 0 at the radius

  Vec3 Velocity() const;
  void SetVelocity(Vec3 velocity);
  void SetTurnSpeed(Vec3 degrees);  // per second
  Bounds WorldBounds() const;
  Vec3 Nearest(Vec3 point) const;  // the nearest point of the body; for a mesh, of its hull

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class PhysicsWorld;
  struct Solid;
  void Weigh();
  std::unique_ptr<Solid> solid_;
  Ref<PhysicsWorld> world_;
  PhysicsWorld* within_ = nullptr;  // unlike world_, stays valid until the world is freed
  bool gravity_ = true, collides_ = true;
};

struct RayHit {
  Ref<Body> body;
  Vec3 point, normal;
  float distance = 0;
  explicit operator bool() const { return bool(body); }
};

// A separate simulation. Only bodies of the same world can meet, and only if their layers collide.
class PhysicsWorld : public Object {
 public:
  static PhysicsWorld& Main();
  PhysicsWorld();
  ~PhysicsWorld() override;

  void SetGravity(Vec3 gravity);
  void SetLayersCollide(int a, int b, bool collide);
  // Returns the nearest body that the ray hits. For bodies with a mesh, the visible mesh counts. If the ray just misses
  // all of them, the nearest hull counts instead.
  RayHit Ray(Vec3 from, Vec3 direction, float length, uint32_t layers = ~0u);
  // Returns all bodies that the ray hits, the nearest first. Bodies with a mesh only count if the ray hits the mesh.
  std::vector<RayHit> RayAll(Vec3 from, Vec3 direction, float length, uint32_t layers = ~0u);
  // Returns all bodies that are at least partly in the box.
  std::vector<Ref<Body>> InBox(Vec3 center, Vec3 half, Quat turn = {}, uint32_t layers = ~0u);
  void StepBy(float seconds);

  // While one exists, the world only moves on when code calls StepBy().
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
  void SyncFromNodes();
  void Interpolate();
  void Add(Body& body);
  void Remove(Body& body);
  template <class F>
  void AlongRay(Vec3 from, Vec3 way, uint32_t layers, F&& met);
  struct Space;
  std::unique_ptr<Space> space_;
  int manual_ = 0;
};

}  // namespace engine
