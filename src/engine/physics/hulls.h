#pragma once
#include <btBulletCollisionCommon.h>

#include <array>
#include <vector>

#include "engine/scene/math.h"

namespace engine {

// The convex hull of a mesh. Its corners are stored in fours, which is how processors handle them fastest.
class Hull : public btConvexHullShape {
 public:
  Hull(const std::vector<Vec3>& corners, Vec3 scale, float margin);
  int Furthest(Vec3 way) const;  // the index of the corner that lies furthest in this direction
  const std::vector<Vec3>& Corners() const { return flat_; }
  Vec3 Corner(int index) const { return flat_[size_t(index)]; }
  // The tightest box around the turned hull. Bullet's own turns the box instead of the hull and gets a larger one,
  // which meets twice as many others in a heap.
  void getAabb(const btTransform& place, btVector3& low, btVector3& high) const override;

 private:
  using Four = float __attribute__((vector_size(16)));
  struct FourCorners {
    Four x, y, z;
  };
  std::vector<FourCorners> fours_;
  std::vector<Vec3> flat_;
};

// Finds out where two bodies touch. Replaces Bullet's own algorithm, because heaps spend nearly all their time on it.
class TouchingPair : public btActivatingCollisionAlgorithm {
 public:
  TouchingPair(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
               const btCollisionObjectWrapper* b);
  ~TouchingPair() override;
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                 btManifoldResult*) override {
    return 1;
  }
  void getAllContactManifolds(btManifoldArray& all) override { all.push_back(touch_); }

  struct Maker : btCollisionAlgorithmCreateFunc {  // for two hulls, or a hull and a box
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override;
  };

 protected:
  // Bullet's own algorithm, which also finds out how deep two overlapping bodies lie within each other.
  void Measure(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, float near,
               btManifoldResult* result) const;
  btPersistentManifold* touch_;
};

// For two hulls. It starts with the corners that were nearest to each other in the last step, because little changes
// from one step to the next.
class HullPair : public TouchingPair {
 public:
  using TouchingPair::TouchingPair;
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                        const btDispatcherInfo& info, btManifoldResult* result) override;

 private:
  // The corners of both that were nearest to each other in the last step, up to three of each.
  std::array<std::array<uint8_t, 2>, 3> nearest_{};
  uint8_t count_ = 0;
};

// For a hull and a box, such as a wall or floor. All corners of the hull that lie on the box become contacts at once,
// so that the hull comes to rest sooner.
class WallPair : public TouchingPair {
 public:
  using TouchingPair::TouchingPair;
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                        const btDispatcherInfo& info, btManifoldResult* result) override;
};

}  // namespace engine
