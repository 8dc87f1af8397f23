#pragma once
#include <btBulletCollisionCommon.h>

#include <array>
#include <vector>

#include "engine/scene/math.h"

namespace engine {

// The hull of a solid thing, with its corners as processors read them fastest.
class Hull : public btConvexHullShape {
 public:
  Hull(const std::vector<Vec3>& corners, Vec3 scale, float margin);
  int Furthest(Vec3 way) const;  // the corner
  const std::vector<Vec3>& Corners() const { return flat_; }
  Vec3 Corner(int index) const { return flat_[size_t(index)]; }
  // Just around it: in a heap, boxes that turn with their things meet twice as many others.
  void getAabb(const btTransform& place, btVector3& low, btVector3& high) const override;

 private:
  using Four = float __attribute__((vector_size(16)));
  struct FourCorners {
    Four x, y, z;
  };
  std::vector<FourCorners> fours_;
  std::vector<Vec3> flat_;
};

// Finds out where two things touch. Bullet could do that, too, but in a heap it is nearly all there is to do.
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
  // Bullet's way, which also finds out how deep they lie within each other.
  void Measure(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, float near,
               btManifoldResult* result) const;
  btPersistentManifold* touch_;
};

// Where two hulls touched in the last step tells nearly all about this one.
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

// A hull at a wall stands on all its corners that lie there at once, and so comes to rest sooner.
class WallPair : public TouchingPair {
 public:
  using TouchingPair::TouchingPair;
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                        const btDispatcherInfo& info, btManifoldResult* result) override;
};

}  // namespace engine
