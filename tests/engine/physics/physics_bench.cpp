#include <btBulletDynamicsCommon.h>

#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/data/random.h"
#include "engine/draw/mesh.h"
#include "engine/files/files.h"
#include "engine/physics/physics.h"
#include "tests/bench.h"

using namespace engine;

namespace {

// A tray full of falling boxes and balls. Both benchmarks begin every round with the same positions.
constexpr Vec3 kTray[][2] = {{{0, -0.5f, 0}, {12, 1, 12}},
                             {{-6, 10, 0}, {1, 30, 12}},
                             {{6, 10, 0}, {1, 30, 12}},
                             {{0, 10, -6}, {12, 30, 1}},
                             {{0, 10, 6}, {12, 30, 1}}};
constexpr float kSize = 0.9f, kStep = 0.02f;
constexpr int kRound = 100;

Vec3 Start(int i) { return {float(i % 8) - 3.5f + 0.02f * float(i % 7), 1 + float(i / 64), float(i / 8 % 8) - 3.5f}; }
bool IsBox(int i) { return i % 2; }

class OurTray {
 public:
  explicit OurTray(int count) {
    for (auto& [at, size] : kTray) Make(at, ShapeKind::Box, size, BodyKind::Static);
    for (int i = 0; i < count; ++i)
      things_.push_back(IsBox(i) ? Make(Start(i), ShapeKind::Box, {kSize, kSize, kSize}, BodyKind::Dynamic)
                                 : Make(Start(i), ShapeKind::Sphere, {kSize / 2, 0, 0}, BodyKind::Dynamic));
  }
  void Fall(int steps) {
    for (int i = 0; i < int(things_.size()); ++i) {
      Ref<Body> thing = things_[size_t(i)];
      thing->node()->SetPosition(Start(i));
      thing->node()->SetRotation({});
      thing->SetVelocity({});
      thing->SetTurnSpeed({});
    }
    while (steps--) world_->StepBy(kStep);
  }

 private:
  Ref<Body> Make(Vec3 at, ShapeKind kind, Vec3 size, BodyKind moves) {
    auto node = Node::Make("Thing", room_);
    node->SetActive(false);
    node->SetPosition(at);
    auto shape = node->Add<Shape>();
    shape->kind = kind;
    shape->size = size;
    auto body = node->Add<Body>();
    body->kind = moves;
    body->SetWorld(world_);
    node->SetActive(true);
    return body;
  }
  Own<PhysicsWorld> world_ = New<PhysicsWorld>();
  PhysicsWorld::ManualStep manual_{world_};
  Ref<Node> room_ = Node::Make("Room");
  std::vector<Ref<Body>> things_;
};

class BareTray {
 public:
  explicit BareTray(int count) {
    for (auto& [at, size] : kTray) Make(at, new btBoxShape({size.x / 2, size.y / 2, size.z / 2}), 0);
    for (int i = 0; i < count; ++i)
      things_.push_back(IsBox(i) ? Make(Start(i), new btBoxShape({kSize / 2, kSize / 2, kSize / 2}), 1)
                                 : Make(Start(i), new btSphereShape(kSize / 2), 1));
  }
  ~BareTray() {
    for (auto& body : bodies_) world_.removeRigidBody(body.get());
  }
  void Fall(int steps) {
    for (int i = 0; i < int(things_.size()); ++i) {
      btRigidBody& thing = *things_[size_t(i)];
      thing.setWorldTransform(At(Start(i)));
      thing.setInterpolationWorldTransform(At(Start(i)));
      thing.setLinearVelocity({0, 0, 0});
      thing.setAngularVelocity({0, 0, 0});
      thing.activate(true);
    }
    while (steps--) world_.stepSimulation(kStep, 0);
  }

 private:
  static btTransform At(Vec3 at) { return btTransform(btQuaternion::getIdentity(), {at.x, at.y, at.z}); }
  btRigidBody* Make(Vec3 at, btCollisionShape* shape, float mass) {
    shapes_.emplace_back(shape);
    btVector3 inertia(0, 0, 0);
    if (mass > 0) shape->calculateLocalInertia(mass, inertia);
    states_.push_back(std::make_unique<btDefaultMotionState>(At(at)));
    btRigidBody::btRigidBodyConstructionInfo info(mass, states_.back().get(), shape, inertia);
    info.m_angularDamping = 0.05f;
    info.m_rollingFriction = info.m_spinningFriction = 0.03f;
    info.m_linearSleepingThreshold = 0.25f;
    info.m_angularSleepingThreshold = 0.5f;
    bodies_.push_back(std::make_unique<btRigidBody>(info));
    world_.addRigidBody(bodies_.back().get());
    return bodies_.back().get();
  }
  btDefaultCollisionConfiguration configuration_;
  btCollisionDispatcher dispatcher_{&configuration_};
  btDbvtBroadphase broadphase_;
  btSequentialImpulseConstraintSolver solver_;
  btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
  std::vector<std::unique_ptr<btCollisionShape>> shapes_;
  std::vector<std::unique_ptr<btDefaultMotionState>> states_;
  std::vector<std::unique_ptr<btRigidBody>> bodies_;
  std::vector<btRigidBody*> things_;
};

// The toys of a full level in their tray. They are tossed about again before they come to rest.
class Heap {
 public:
  Heap() {
    world_->SetGravity({0, -30, 0});
    for (auto& [at, size] : kWalls) Make(at, "", size);
    for (int i = 0; i < kToys; ++i)
      toys_.push_back(
          Make({float(i % 7) - 3, 1 + float(i / 49), float(i / 7 % 7) - 3}, kKinds[size_t(i) % std::size(kKinds)], {}));
  }
  void Move(int steps) {
    for (int i = 0; i < steps; ++i) {
      if (i % 30 == 0)
        for (auto& toy : toys_) {
          toy->Push({float(chance_.Range(-850, 850)), float(chance_.Range(0, 1000)), float(chance_.Range(-850, 850))});
          toy->Twist({250, 0, 0});
        }
      world_->StepBy(kStep);
    }
  }

 private:
  static constexpr int kToys = 210;
  static constexpr Vec3 kWalls[][2] = {{{0, -0.5f, 0}, {30, 1, 30}}, {{0, 11, 0}, {30, 1, 30}},
                                       {{-4.4f, 5, 0}, {1, 20, 30}}, {{4.4f, 5, 0}, {1, 20, 30}},
                                       {{0, 5, -5}, {30, 20, 1}},    {{0, 5, 5}, {30, 20, 1}}};
  static constexpr const char* kKinds[] = {"apple", "banana",  "basketball", "bee",  "bell",  "boat",
                                           "bone",  "avocado", "balloon",    "ball", "crown", "donut"};
  std::shared_ptr<const Mesh> Solid(const std::string& kind) {
    auto& known = solids_[kind];
    std::string xml;
    if (!known && ReadFile("content/TMatch/Item/Prefabs/" + kind + ".solid", xml) == FileResult::Done)
      known = std::static_pointer_cast<Mesh>(Mesh::Decode(xml, kind));
    return known ? known : throw std::runtime_error("no toy " + kind + ": run this in the project's folder");
  }
  Ref<Body> Make(Vec3 at, const std::string& kind, Vec3 wall) {
    auto node = Node::Make(kind, room_);
    node->SetActive(false);
    node->SetPosition(at);
    auto shape = node->Add<Shape>();
    shape->size = wall;
    if (!kind.empty()) {
      node->SetScale(0.75f);
      shape->mesh = Solid(kind);
    }
    auto body = node->Add<Body>();
    body->kind = kind.empty() ? BodyKind::Static : BodyKind::Dynamic;
    body->mass = 2;
    body->SetWorld(world_);
    node->SetActive(true);
    return body;
  }
  Own<PhysicsWorld> world_ = New<PhysicsWorld>();
  PhysicsWorld::ManualStep manual_{world_};
  Ref<Node> room_ = Node::Make("Room");
  std::vector<Ref<Body>> toys_;
  std::map<std::string, std::shared_ptr<const Mesh>> solids_;
  Random chance_{1};
};

template <class Tray>
std::function<void(int)> Falling(int count) {
  return [count, tray = std::shared_ptr<Tray>()](int steps) mutable {
    if (!tray) tray = std::make_shared<Tray>(count);
    tray->Fall(steps);
  };
}

BENCH(
    step_of_210_toys_in_motion,
    .ours =
        [](int steps) {
          static auto* heap = new Heap;
          heap->Move(steps);
        },
    .phoneMs = 10, .times = 120);

const bool added = [] {
  for (int count : {100, 200, 400})
    AddBench({.name = "step_of_" + std::to_string(count) + "_falling_things",
              .ours = Falling<OurTray>(count),
              .bare = Falling<BareTray>(count),
              .mostRatio = 1.15,
              .times = kRound});
  return true;
}();

}  // namespace
