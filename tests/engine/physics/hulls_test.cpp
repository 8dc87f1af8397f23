#include "engine/physics/hulls.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/data/random.h"

using namespace engine;

namespace {

// Where two things touch, as Bullet finds it out or as we do.
struct Touching {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  HullPair::Maker maker;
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
  // The touch of this moment alone; none: they are apart.
  const btManifoldPoint* At(const btTransform& place) {
    b.setWorldTransform(place);
    btManifoldArray all;
    pair->getAllContactManifolds(all);
    if (all.size()) all[0]->clearManifold();
    pair->processCollision(&one, &other, {}, &result);
    all.clear();
    pair->getAllContactManifolds(all);
    return all.size() && all[0]->getNumContacts() ? &all[0]->getContactPoint(0) : nullptr;
  }
};

TEST(Hulls, TouchWhereBulletSaysSo) {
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
    btBoxShape box({4, 0.5f, 4});
    btCollisionShape* across = kind % 3 ? static_cast<btCollisionShape*>(&second) : &box;
    Touching ours(&hull, across, true), bullets(&hull, across, false);
    // It wanders around the first one, as things in a heap do.
    btTransform place(btQuaternion::getIdentity(), {0, -0.95f, 0});
    for (int step = 0; step < 400; ++step) {
      const btVector3 push(chance.Range(-0.02f, 0.02f), chance.Range(-0.02f, 0.02f), chance.Range(-0.02f, 0.02f));
      const btVector3 home = btVector3(0, kind % 3 ? -0.72f : -0.86f, 0) - place.getOrigin();
      place.setOrigin(place.getOrigin() + push + home * 0.03f);
      place.setRotation(place.getRotation() * btQuaternion(push.x(), push.y(), push.z()));
      const btManifoldPoint *own = ours.At(place), *known = bullets.At(place);
      const float distance = known ? known->getDistance() : own ? own->getDistance() : 1;
      if (bool(own) != bool(known)) {
        EXPECT_GT(distance, 0.005f) << "only at the edge of touching, in step " << step << " of " << kind;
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

}  // namespace
