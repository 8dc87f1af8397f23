#include "engine/physics/hulls.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "engine/data/random.h"
#include "engine/draw/mesh.h"
#include "engine/physics/physics.h"

using namespace engine;

namespace {

// Finds where two things touch, with Bullet's algorithm or with ours.
struct Touching {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  TouchingPair::Maker maker;
  btCollisionObject a, b;
  btCollisionObjectWrapper one, other;
  btCollisionAlgorithm* pair;
  btManifoldResult result;
  Touching(btCollisionShape* first, btCollisionShape* second, bool ours)
      : one(nullptr, first, &a, a.getWorldTransform(), -1, -1),
        other(nullptr, second, &b, b.getWorldTransform(), -1, -1),
        result(&one, &other) {
    a.setCollisionShape(first);
    b.setCollisionShape(second);
    if (ours) dispatcher.registerCollisionCreateFunc(first->getShapeType(), second->getShapeType(), &maker);
    pair = dispatcher.findAlgorithm(&one, &other, nullptr, BT_CONTACT_POINT_ALGORITHMS);
  }
  ~Touching() {
    pair->~btCollisionAlgorithm();
    dispatcher.freeCollisionAlgorithm(pair);
  }
  // Returns the deepest contact at this moment, without earlier ones. Null if the things are apart.
  const btManifoldPoint* At(const btTransform& place) {
    b.setWorldTransform(place);
    btManifoldArray all;
    pair->getAllContactManifolds(all);
    if (all.size()) all[0]->clearManifold();
    pair->processCollision(&one, &other, {}, &result);
    all.clear();
    pair->getAllContactManifolds(all);
    const btManifoldPoint* deepest = nullptr;
    for (int i = 0; all.size() && i < all[0]->getNumContacts(); ++i)
      if (auto& point = all[0]->getContactPoint(i); !deepest || point.getDistance() < deepest->getDistance())
        deepest = &point;
    return deepest;
  }
};

TEST(Hulls, FindTheSameContactsAsBullet) {
  Random chance(5);
  auto form = [&] {
    std::vector<Vec3> corners;
    for (int i = 0; i < 22; ++i)
      corners.push_back(Normalized({chance.Range(-1.f, 1.f), chance.Range(-1.f, 1.f), chance.Range(-1.f, 1.f)}));
    return corners;
  };
  int touched = 0, apart = 0;
  for (int kind = 0; kind < 12; ++kind) {
    Hull hull(form(), {0.5f, 0.4f, 0.3f}, 0.02f), second(form(), {0.3f, 0.3f, 0.6f}, 0.02f);
    btBoxShape box({0.5f, 0.4f, 0.5f});
    const bool wall = kind % 3 == 0;
    btCollisionShape* across = wall ? static_cast<btCollisionShape*>(&box) : &second;
    Touching ours(&hull, across, true), bullets(&hull, across, false);
    // The second thing wanders around the first, as in a heap.
    btTransform place(btQuaternion::getIdentity(), {0, -0.95f, 0});
    for (int step = 0; step < 400; ++step) {
      const btVector3 push(chance.Range(-0.02f, 0.02f), chance.Range(-0.02f, 0.02f), chance.Range(-0.02f, 0.02f));
      const btVector3 home = btVector3(0, wall ? -0.76f : -0.72f, 0) - place.getOrigin();
      place.setOrigin(place.getOrigin() + push + home * 0.03f);
      place.setRotation(place.getRotation() * btQuaternion(push.x(), push.y(), push.z()));
      const btManifoldPoint *own = ours.At(place), *known = bullets.At(place);
      const float distance = known ? known->getDistance() : own ? own->getDistance() : 1;
      if (bool(own) != bool(known)) {
        EXPECT_GT(distance, 0.005f) << "the two disagree about a clear contact in step " << step << " of " << kind;
        continue;
      }
      (own ? touched : apart) += 1;
      if (!own) continue;
      EXPECT_NEAR(own->getDistance(), known->getDistance(), 0.002f) << step << " of " << kind;
      if (distance > -0.035f) EXPECT_GT(own->m_normalWorldOnB.dot(known->m_normalWorldOnB), 0.97f) << step;
    }
  }
  EXPECT_GT(touched, 500);
  EXPECT_GT(apart, 500);
}

// If contacts were found in a slightly different place in each step, the whole heap would stay awake.
TEST(Hulls, HeapOfToysComesToRest) {
  auto world = New<PhysicsWorld>();
  PhysicsWorld::ManualStep manual(world);
  auto room = Node::Make("Room");
  world->SetGravity({0, -30, 0});
  auto put = [&](Vec3 at, Vec3 wall, std::shared_ptr<const MeshShape> toy) {
    auto node = Node::Make("Thing", room);
    node->SetActive(false);
    node->SetPosition(at);
    auto shape = node->Add<Shape>();
    shape->size = wall;
    shape->mesh = toy;
    auto body = node->Add<Body>();
    body->kind = toy ? BodyKind::Dynamic : BodyKind::Static;
    body->SetWorld(world);
    node->SetActive(true);
    return body;
  };
  put({0, -0.5f, 0}, {9, 1, 9}, nullptr);
  for (float side : {-2.5f, 2.5f}) {
    put({side, 5, 0}, {1, 12, 9}, nullptr);
    put({0, 5, side}, {9, 12, 1}, nullptr);
  }
  std::vector<std::shared_ptr<const MeshShape>> kinds;
  for (auto* xml :
       {R"(<Item><Puff hue="red" size=".5 .35 .35"/></Item>)", R"(<Item><Puff hue="red" size=".3 .5 .3"/></Item>)",
        R"(<Item><Box hue="red" size=".8 .5 .6" round=".1"/></Item>)"})
    kinds.push_back(std::static_pointer_cast<Mesh>(Mesh::Decode(xml, "Toy")));
  std::vector<Ref<Body>> toys;
  for (int i = 0; i < 60; ++i)
    toys.push_back(
        put({float(i % 3) - 1, 1 + float(i / 9) * 1.1f, float(i / 3 % 3) - 1.02f}, {}, kinds[size_t(i * 7) % 3]));
  int steps = 0;
  for (; steps < 750 && !std::ranges::all_of(toys, [](auto& toy) { return toy->Sleeping(); }); ++steps)
    world->StepBy(0.02f);
  EXPECT_LT(steps, 500) << "the heap takes too long to come to rest";
  for (auto& toy : toys) EXPECT_GT(toy->WorldBounds().Min().y, -0.1f) << "a toy fell through the floor";
  DestroyNow(room);
}

}  // namespace
