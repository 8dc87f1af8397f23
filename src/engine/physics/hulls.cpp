#include "engine/physics/hulls.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>

#include <algorithm>
#include <new>

namespace engine {
namespace {

Vec3 From(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btVector3 To(Vec3 v) { return {v.x, v.y, v.z}; }

// The place of one hull in the space of the other one.
struct Place {
  Vec3 x, y, z, at;  // the directions of its axes, and its position
  Place(const btTransform& of, const btTransform& as) {
    const btTransform place = as.inverseTimes(of);
    x = From(place.getBasis().getColumn(0));
    y = From(place.getBasis().getColumn(1));
    z = From(place.getBasis().getColumn(2));
    at = From(place.getOrigin());
  }
  Vec3 Point(Vec3 p) const { return at + x * p.x + y * p.y + z * p.z; }
  Vec3 Back(Vec3 way) const { return {Dot(way, x), Dot(way, y), Dot(way, z)}; }
};

// The difference between a corner of one hull and one of the other. All these differences together form a shape (the
// Minkowski difference), whose point nearest to the origin is the shortest way between the hulls.
struct Gap {
  Vec3 at, own;
  std::array<uint8_t, 2> corners;
  float part = 1;  // the weight of this corner in the nearest point
};

// Up to four corners of the Minkowski difference. Nearest() returns the point between them that is nearest to the
// origin, and drops the corners that don't contribute to it.
struct Simplex {
  std::array<Gap, 4> gaps;
  int count = 0;

  Vec3 Nearest() {
    switch (count) {
      case 1:
        gaps[0].part = 1;
        return gaps[0].at;
      case 2:
        return OfEdge();
      case 3:
        return OfTriangle();
      default:
        return OfAll();
    }
  }

 private:
  void Keep(std::initializer_list<std::pair<int, float>> parts) {
    std::array<Gap, 4> kept;
    count = 0;
    for (auto [index, part] : parts) {
      kept[size_t(count)] = gaps[size_t(index)];
      kept[size_t(count++)].part = part;
    }
    gaps = kept;
  }
  Vec3 Sum() const {
    Vec3 sum;
    for (int i = 0; i < count; ++i) sum += gaps[size_t(i)].at * gaps[size_t(i)].part;
    return sum;
  }
  Vec3 OfEdge() {
    const Vec3 a = gaps[0].at, along = gaps[1].at - a;
    const float all = Dot(along, along), at = -Dot(a, along);
    if (at <= 0 || all < 1e-12f)
      Keep({{0, 1}});
    else if (at >= all)
      Keep({{1, 1}});
    else
      Keep({{0, 1 - at / all}, {1, at / all}});
    return Sum();
  }
  // After Christer Ericson: a few signs tell whether a corner, an edge or the inside of the triangle is nearest.
  Vec3 OfTriangle() {
    const Vec3 a = gaps[0].at, b = gaps[1].at, c = gaps[2].at, ab = b - a, ac = c - a;
    const float d1 = -Dot(ab, a), d2 = -Dot(ac, a), d3 = -Dot(ab, b), d4 = -Dot(ac, b), d5 = -Dot(ab, c),
                d6 = -Dot(ac, c);
    const float toC = d1 * d4 - d3 * d2, toB = d5 * d2 - d1 * d6, toA = d3 * d6 - d5 * d4, all = toA + toB + toC;
    if (d1 <= 0 && d2 <= 0)
      Keep({{0, 1}});
    else if (d3 >= 0 && d4 <= d3)
      Keep({{1, 1}});
    else if (d6 >= 0 && d5 <= d6)
      Keep({{2, 1}});
    else if (toC <= 0 && d1 >= 0 && d3 <= 0)
      Keep({{0, 1 - d1 / (d1 - d3)}, {1, d1 / (d1 - d3)}});
    else if (toB <= 0 && d2 >= 0 && d6 <= 0)
      Keep({{0, 1 - d2 / (d2 - d6)}, {2, d2 / (d2 - d6)}});
    else if (toA <= 0 && d4 >= d3 && d5 >= d6)
      Keep({{1, 1 - (d4 - d3) / (d4 - d3 + d5 - d6)}, {2, (d4 - d3) / (d4 - d3 + d5 - d6)}});
    else if (all > 1e-14f)
      Keep({{0, toA / all}, {1, toB / all}, {2, toC / all}});
    else  // the triangle is almost a line
      return count = 2, OfEdge();
    return Sum();
  }
  Vec3 OfAll() {
    // The three corners of each side, and the one opposite to it.
    constexpr int kSides[4][4] = {{0, 1, 2, 3}, {0, 2, 3, 1}, {0, 3, 1, 2}, {1, 3, 2, 0}};
    const Simplex whole = *this;
    float least = 1e30f;
    Vec3 nearest;
    for (auto& side : kSides) {
      const Vec3 a = whole.gaps[size_t(side[0])].at;
      const Vec3 up = Cross(whole.gaps[size_t(side[1])].at - a, whole.gaps[size_t(side[2])].at - a);
      const float own = -Dot(a, up), other = Dot(whole.gaps[size_t(side[3])].at - a, up);
      if (own * other > 0 && std::abs(other) > 1e-9f) continue;  // the origin is on the inner side
      Simplex triangle;
      triangle.count = 3;
      for (size_t i = 0; i < 3; ++i) triangle.gaps[i] = whole.gaps[size_t(side[i])];
      const Vec3 point = triangle.OfTriangle();
      if (Dot(point, point) >= least) continue;
      least = Dot(point, point);
      nearest = point;
      *this = triangle;
    }
    return nearest;  // zero if the origin lies inside
  }
};

}  // namespace

Hull::Hull(const std::vector<Vec3>& corners, Vec3 scale, float margin) {
  for (Vec3 corner : corners) {
    flat_.push_back(corner * scale);
    addPoint(To(flat_.back()), false);
  }
  recalcLocalAabb();
  setMargin(margin);
  fours_.resize((flat_.size() + 3) / 4);
  for (size_t i = 0; i < fours_.size() * 4; ++i) {
    const Vec3 corner = flat_[std::min(i, flat_.size() - 1)];
    fours_[i / 4].x[i % 4] = corner.x;
    fours_[i / 4].y[i % 4] = corner.y;
    fours_[i / 4].z[i % 4] = corner.z;
  }
}
int Hull::Furthest(Vec3 way) const {
  using Numbers = int __attribute__((vector_size(16)));
  Four most = fours_[0].x * way.x + fours_[0].y * way.y + fours_[0].z * way.z;
  Numbers at = {0, 1, 2, 3}, found = at;
  for (size_t i = 1; i < fours_.size(); ++i) {
    at += 4;
    const Four reach = fours_[i].x * way.x + fours_[i].y * way.y + fours_[i].z * way.z;
    const Numbers further = reach > most;
    most = further ? reach : most;
    found = further ? at : found;
  }
  int best = 0;
  for (int i = 1; i < 4; ++i)
    if (most[i] > most[best]) best = i;
  return std::min(found[best], int(flat_.size()) - 1);
}

void Hull::getAabb(const btTransform& place, btVector3& low, btVector3& high) const {
  for (int i = 0; i < 3; ++i) {
    const Vec3 way = From(place.getBasis().getRow(i));
    const float at = place.getOrigin()[i], margin = getMargin();
    low[i] = at + Dot(way, Corner(Furthest(-way))) - margin;
    high[i] = at + Dot(way, Corner(Furthest(way))) + margin;
  }
}

btCollisionAlgorithm* TouchingPair::Maker::CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                                    const btCollisionObjectWrapper* a,
                                                                    const btCollisionObjectWrapper* b) {
  void* room = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(HullPair));
  if (a->getCollisionShape()->getShapeType() == b->getCollisionShape()->getShapeType())
    return new (room) HullPair(info, a, b);
  return new (room) WallPair(info, a, b);
}
TouchingPair::TouchingPair(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
                           const btCollisionObjectWrapper* b)
    : btActivatingCollisionAlgorithm(info, a, b),
      touch_(m_dispatcher->getNewManifold(a->getCollisionObject(), b->getCollisionObject())) {}
TouchingPair::~TouchingPair() { m_dispatcher->releaseManifold(touch_); }
void TouchingPair::Measure(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, float near,
                           btManifoldResult* result) const {
  btVoronoiSimplexSolver solver;
  btGjkEpaPenetrationDepthSolver inside;
  btGjkPairDetector detector(static_cast<const btConvexShape*>(a->getCollisionShape()),
                             static_cast<const btConvexShape*>(b->getCollisionShape()), &solver, &inside);
  btGjkPairDetector::ClosestPointInput input;
  input.m_transformA = a->getWorldTransform();
  input.m_transformB = b->getWorldTransform();
  input.m_maximumDistanceSquared = near * near;
  detector.getClosestPoints(input, *result, nullptr);
}

void HullPair::processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                                const btDispatcherInfo&, btManifoldResult* result) {
  constexpr int kMostRounds = 16;
  constexpr float kExact = 1e-6f, kWithin = 1e-8f;  // if they were larger, heaps wouldn't come to rest
  auto& one = *static_cast<const Hull*>(a->getCollisionShape());
  auto& other = *static_cast<const Hull*>(b->getCollisionShape());
  const btTransform& own = a->getWorldTransform();
  const Place place(b->getWorldTransform(), own);
  const float margins = one.getMargin() + other.getMargin(), near = margins + touch_->getContactBreakingThreshold();
  result->setPersistentManifold(touch_);

  auto gap = [&](int from, int to) {
    const Vec3 corner = one.Corner(from);
    return Gap{corner - place.Point(other.Corner(to)), corner, {uint8_t(from), uint8_t(to)}};
  };
  Simplex simplex;
  for (; simplex.count < count_; ++simplex.count) {
    auto [from, to] = nearest_[size_t(simplex.count)];
    simplex.gaps[size_t(simplex.count)] = gap(from, to);
  }
  if (!count_) simplex.gaps[size_t(simplex.count++)] = gap(0, 0);
  Vec3 way;
  float square = 0;
  for (int round = 0; round < kMostRounds; ++round) {
    way = simplex.Nearest();
    square = Dot(way, way);
    if (square < kWithin) break;
    const Gap next = gap(one.Furthest(-way), other.Furthest(place.Back(way)));
    const float reached = Dot(way, next.at);
    if (reached > 0 && reached * reached > square * near * near) {  // too far apart to touch, however far exactly
      square = 1e9f;
      break;
    }
    const auto known = [&](const Gap& g) { return g.corners == next.corners; };
    if (square - reached <= kExact * square ||
        std::any_of(simplex.gaps.begin(), simplex.gaps.begin() + simplex.count, known))
      break;
    simplex.gaps[size_t(simplex.count++)] = next;
  }
  count_ = uint8_t(std::min(simplex.count, 3));
  for (size_t i = 0; i < count_; ++i) nearest_[i] = simplex.gaps[i].corners;

  if (square < kWithin) {  // the hulls overlap
    Measure(a, b, near, result);
  } else if (square < near * near) {
    const float length = std::sqrt(square);
    Vec3 at;
    for (int i = 0; i < simplex.count; ++i) at += simplex.gaps[size_t(i)].own * simplex.gaps[size_t(i)].part;
    const Vec3 normal = way / length;
    at = at - way + normal * other.getMargin();
    result->addContactPoint(own.getBasis() * To(normal), own * To(at), length - margins);
  }
  if (touch_->getNumContacts()) result->refreshContactPoints();
}

void WallPair::processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                                const btDispatcherInfo&, btManifoldResult* result) {
  constexpr float kEven = 0.01f;  // corners that lie at most this much higher touch it, too
  const bool first = a->getCollisionShape()->getShapeType() == BOX_SHAPE_PROXYTYPE;
  auto *wall = first ? a : b, *thing = first ? b : a;
  auto& hull = *static_cast<const Hull*>(thing->getCollisionShape());
  const Vec3 half = From(static_cast<const btBoxShape*>(wall->getCollisionShape())->getHalfExtentsWithMargin());
  const Place place(thing->getWorldTransform(), wall->getWorldTransform());
  const float near = hull.getMargin() + touch_->getContactBreakingThreshold();
  result->setPersistentManifold(touch_);

  // Finds the side of the box from which the hull is furthest away or, if they overlap, where it is the least deep.
  Vec3 out, deepest;
  float apart = -1e30f;
  auto above = [&](Vec3 corner, Vec3 way) { return Dot(corner, way) - std::abs(Dot(half, way)); };
  for (Vec3 way : {Vec3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}) {
    const Vec3 corner = place.Point(hull.Corner(hull.Furthest(place.Back(-way))));
    if (above(corner, way) <= apart) continue;
    apart = above(corner, way);
    out = way;
    deepest = corner;
  }
  const Vec3 beside = deepest - out * Dot(deepest, out);
  const bool overSide = std::abs(beside.x) <= half.x && std::abs(beside.y) <= half.y && std::abs(beside.z) <= half.z;
  if (apart < near && !overSide) {
    Measure(a, b, near, result);  // the hull touches an edge of the box
  } else if (apart < near) {
    const btTransform& world = wall->getWorldTransform();
    const btVector3 normal = world.getBasis() * To(first ? -out : out);
    for (Vec3 corner : hull.Corners()) {
      corner = place.Point(corner);
      const float far = above(corner, out);
      if (far > std::min(apart + kEven, near)) continue;
      result->addContactPoint(normal, world * To(corner - out * (first ? hull.getMargin() : far)),
                              far - hull.getMargin());
    }
  }
  if (touch_->getNumContacts()) result->refreshContactPoints();
}

}  // namespace engine
