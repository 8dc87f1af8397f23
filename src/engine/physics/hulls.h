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
  Vec3 Corner(int index) const { return flat_[size_t(index)]; }
  // Just around it: in a heap, boxes that turn with their things meet twice as many others.
  void getAabb(const btTransform& place, btVector3& low, btVector3& high) const override;

 private:
  using Four = float __attribute__((vector_size(16)));
  struct Corners {
    Four x, y, z;
  };
  std::vector<Corners> fours_;
  std::vector<Vec3> flat_;
};

// Finds out where two hulls touch, or a hull and a box. In a heap that is nearly all there is to do, and where they
// touched in the last step tells nearly all about this one.
class HullPair : public btActivatingCollisionAlgorithm {
 public:
  HullPair(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
           const btCollisionObjectWrapper* b);
  ~HullPair() override;
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                        const btDispatcherInfo& info, btManifoldResult* result) override;
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                 btManifoldResult*) override {
    return 1;
  }
  void getAllContactManifolds(btManifoldArray& all) override { all.push_back(touch_); }

  struct Maker : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override;
  };

 private:
  btPersistentManifold* touch_;
  // The corners of both that were nearest to each other in the last step, up to three of each.
  std::array<std::array<uint8_t, 2>, 3> nearest_{};
  uint8_t count_ = 0;
};

}  // namespace engine
