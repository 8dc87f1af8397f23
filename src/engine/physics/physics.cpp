#include "engine/physics/physics.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "engine/draw/mesh.h"
#include "engine/object/loop.h"
#include "engine/physics/hulls.h"
#include "engine/physics/layer_pairs.h"
#include "engine/physics/place.h"

namespace engine {
namespace {
btVector3 To(Vec3 v) { return {v.x, v.y, v.z}; }
btQuaternion To(Quat q) { return {q.x, q.y, q.z, q.w}; }
Vec3 From(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
Quat From(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

constexpr float kMargin = 0.02f;  // width of the space that Bullet keeps free around each hull
// A heap falls asleep when its bodies have been slower than this for kCalmSeconds, in units and radians per second. It
// sleeps as a whole, so one body that still rolls keeps all of it awake.
constexpr float kCalm = 0.25f, kCalmTurn = 0.5f, kCalmSeconds = 0.5f;
constexpr float kRolling = 0.03f;

std::unique_ptr<btCollisionShape> MakeShape(const Shape& shape, Vec3 scale) {
  if (shape.mesh) {
    return std::make_unique<Hull>(shape.mesh->Hull(), scale, kMargin);
  }
  Vec3 own = *shape.size == Vec3() ? Vec3{1, 1, 1} : *shape.size, size = own * scale;
  switch (*shape.kind) {
    case ShapeKind::Box:
      return std::make_unique<btBoxShape>(To(size / 2));
    case ShapeKind::Sphere:
      return std::make_unique<btSphereShape>(own.x * std::max({scale.x, scale.y, scale.z}));
    case ShapeKind::Capsule:
      return std::make_unique<btCapsuleShape>(size.x, std::max(size.y - 2 * size.x, 0.f));
  }
  return nullptr;
}
auto GivenTo(const Body& body) {
  return std::tuple(*body.kind, *body.mass, *body.friction, *body.bounce, *body.drag, *body.turn_drag);
}
}  // namespace

GAME_COMPONENT(Shape);
GAME_COMPONENT(Body);

bool ParseSetting(std::string_view text, BodyKind& kind) {
  if (text != "dynamic" && text != "static" && text != "kinematic") return false;
  kind = text == "dynamic" ? BodyKind::Dynamic : text == "static" ? BodyKind::Static : BodyKind::Kinematic;
  return true;
}
bool ParseSetting(std::string_view text, ShapeKind& kind) {
  constexpr std::array<std::string_view, 3> kNames{"box", "sphere", "capsule"};
  auto at = std::find(kNames.begin(), kNames.end(), text);
  if (at == kNames.end()) return false;
  kind = ShapeKind(at - kNames.begin());
  return true;
}

// The part of a body that belongs to Bullet.
struct Body::Solid : btMotionState {
  Body* owner;
  std::vector<std::unique_ptr<btCollisionShape>> parts;
  std::unique_ptr<btCompoundShape> compound;
  std::unique_ptr<btRigidBody> rigid;
  decltype(GivenTo(std::declval<Body>())) given;  // the settings that have been applied
  btVector3 middle;                               // centre of the sphere around the whole body
  btScalar radius;
  bool goes = false;   // it leaves its place, so its neighbours must wake
  btTransform before;  // the place before the last step
  bool still = true;
  Vec3 shownAt;  // where the last frame showed it, between two steps
  Quat shownTurn;
  int layer = 0;
  size_t index = 0;  // in the world's list of bodies

  explicit Solid(Body& body) : owner(&body) {}
  void getWorldTransform(btTransform& to) const override {
    Node* node = owner->node();
    to.setOrigin(To(node->WorldPosition()));
    to.setRotation(To(node->WorldRotation()));
  }
  void setWorldTransform(const btTransform& from) override {
    Node* node = owner->node();
    node->SetWorldRotation(From(from.getRotation()));
    PlaceInWorld(*node, From(from.getOrigin()));
    Shown();
  }
  void Shown() {
    owner->node()->TakeMoved();
    shownAt = owner->node()->WorldPosition();
    shownTurn = owner->node()->WorldRotation();
  }
  // Returns true if code has moved the node. A new scale doesn't count.
  bool WasMoved() {
    Node* node = owner->node();
    return node->TakeMoved() && (node->WorldPosition() != shownAt || node->WorldRotation() != shownTurn);
  }
  btVector3 Middle() const { return rigid->getWorldTransform() * middle; }
  // Returns where a ray hits what is visible of the body, as a fraction of its way; above 1: it misses. For a body
  // without a mesh, that is `hull`.
  float Meets(Vec3 from, Vec3 way, float hull) const {
    std::vector<Ref<Shape>> shapes;
    owner->node()->CollectBelow(shapes);
    float nearest = 2;
    for (auto& shape : shapes) {
      if (!shape->mesh) return hull;
      Mat4 back = shape->node()->World().Inverse();
      Vec3 start = back.Point(from);
      nearest = std::min(nearest, shape->mesh->Meets(start, back.Point(from + way) - start));
    }
    return shapes.empty() ? hull : nearest;
  }
  btCollisionShape* Build() {
    btCollisionShape* shape = MakeParts();
    shape->getBoundingSphere(middle, radius);
    if (shape->getShapeType() != CONVEX_HULL_SHAPE_PROXYTYPE) return shape;
    auto* hull = static_cast<btConvexHullShape*>(shape);
    radius = 0;
    for (int i = 0; i < hull->getNumPoints(); ++i) radius = std::max(radius, middle.distance(hull->getScaledPoint(i)));
    radius += hull->getMargin();
    return shape;
  }
  btCollisionShape* MakeParts() {
    Node* node = owner->node();
    parts.clear();
    compound.reset();
    const Vec3 scale = node->WorldScale();
    std::vector<Ref<Shape>> shapes;
    node->CollectBelow(shapes);
    for (auto& shape : shapes)
      if (auto shown = shape->node()->Get<MeshRenderer>(); shown && !shape->mesh && *shape->size == Vec3())
        shape->mesh = shown->GetMesh();
    if (shapes.empty()) parts.push_back(std::make_unique<btBoxShape>(To(scale / 2)));
    if (shapes.size() == 1 && shapes[0]->node() == node && *shapes[0]->center == Vec3())
      parts.push_back(MakeShape(*shapes[0], scale));
    if (!parts.empty()) return parts[0].get();
    compound = std::make_unique<btCompoundShape>(shapes.size() > 4, int(shapes.size()));
    Quat back = node->WorldRotation().Inverse();
    for (auto& shape : shapes) {
      parts.push_back(MakeShape(*shape, shape->node()->WorldScale()));
      Vec3 at = back * (shape->node()->ToWorld(shape->center) - node->WorldPosition());
      compound->addChildShape(btTransform(To(back * shape->node()->WorldRotation()), To(at)), parts.back().get());
    }
    return compound.get();
  }
};

struct PhysicsWorld::Space {
  Space() {
    dispatcher.setNearCallback(&Meet);
    for (auto [a, b] : {std::pair(CONVEX_HULL_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE),
                        {CONVEX_HULL_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE},
                        {BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE}})
      dispatcher.registerCollisionCreateFunc(a, b, &pairsOfHulls);
    world.setForceUpdateAllAabbs(false);
    gDeactivationTime = kCalmSeconds;
  }
  static Body::Solid& SolidOf(const btCollisionObject* object) {
    return *static_cast<Body*>(object->getUserPointer())->solid_;
  }
  // Skips pairs whose bounding spheres don't touch. Testing two hulls is expensive, and the boxes around turned ones
  // overlap far too often.
  static void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
    auto& a = SolidOf(static_cast<btCollisionObject*>(pair.m_pProxy0->m_clientObject));
    auto& b = SolidOf(static_cast<btCollisionObject*>(pair.m_pProxy1->m_clientObject));
    if (!a.rigid->isActive() && !b.rigid->isActive()) return;
    btScalar reach = a.radius + b.radius + kMargin;
    if (a.Middle().distance2(b.Middle()) < reach * reach)
      return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
    if (!pair.m_algorithm) return;
    pair.m_algorithm->~btCollisionAlgorithm();  // also deletes their contact points
    dispatcher.freeCollisionAlgorithm(pair.m_algorithm);
    pair.m_algorithm = nullptr;
  }
  // Wakes the bodies that touch one that leaves its place. Otherwise those that lean on it would hang in the air.
  void WakeNeighbours() {
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
      auto* touch = dispatcher.getManifoldByIndexInternal(i);
      if (!touch->getNumContacts()) continue;
      if (SolidOf(touch->getBody0()).goes) touch->getBody1()->activate();
      if (SolidOf(touch->getBody1()).goes) touch->getBody0()->activate();
    }
  }
  void WakeNeighbours(Body::Solid& of) {
    const bool goes = std::exchange(of.goes, true);
    WakeNeighbours();
    of.goes = goes;
  }

  static btDefaultCollisionConstructionInfo Room() {
    btDefaultCollisionConstructionInfo info;
    info.m_customCollisionAlgorithmMaxElementSize = sizeof(HullPair);
    return info;
  }

  TouchingPair::Maker pairsOfHulls;
  btDefaultCollisionConfiguration configuration{Room()};
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
  std::vector<Body*> bodies;
  LayerPairs layers;
};

namespace {
std::vector<PhysicsWorld*>& Worlds() {
  static auto* worlds = new std::vector<PhysicsWorld*>;
  return *worlds;
}
}  // namespace

PhysicsWorld& PhysicsWorld::Main() {
  static auto* main = New<PhysicsWorld>().Release();
  return *main;
}
PhysicsWorld::PhysicsWorld() : space_(std::make_unique<Space>()) {
  [[maybe_unused]] static const bool steps = AtStage(Stage::Physics, "physics", [] {
    for (auto* world : std::vector(Worlds()))
      if (!world->manual_) world->StepBy(Time().fixedDelta);
  });
  [[maybe_unused]] static const bool glides = AtStage(Stage::Inbox, "physics between two steps", [] {
    for (auto* world : std::vector(Worlds()))
      if (!world->manual_) world->Interpolate();
  });
  SetGravity({0, -9.81f, 0});
  Worlds().push_back(this);
}
PhysicsWorld::~PhysicsWorld() {
  for (Body* body : std::vector(space_->bodies)) Remove(*body);
  std::erase(Worlds(), this);
}
void PhysicsWorld::SetGravity(Vec3 gravity) {
  space_->world.setGravity(To(gravity));
  for (Body* body : space_->bodies) body->UseGravity(body->gravity_);
}
void PhysicsWorld::SetLayersCollide(int a, int b, bool collide) {
  space_->layers.Set(a, b, collide);
  for (Body* body : space_->bodies) body->SetCollides(body->collides_);
}
void PhysicsWorld::SyncFromNodes() {
  bool any = false;
  for (Body* body : space_->bodies) {
    any |= body->solid_->goes = body->solid_->WasMoved();
    if (body->solid_->layer != body->node()->Layer()) body->SetCollides(body->collides_);
    if (body->solid_->given != GivenTo(*body)) body->Weigh();
  }
  if (!any) return;
  space_->WakeNeighbours();
  for (Body* body : space_->bodies) {
    if (!std::exchange(body->solid_->goes, false)) continue;
    auto& solid = *body->solid_;
    btRigidBody& rigid = *solid.rigid;
    btTransform place;
    solid.getWorldTransform(place);
    // If code has changed only the position or only the rotation, the other one continues from the body's true place,
    // not from where the last frame showed it.
    if (body->node()->WorldPosition() == solid.shownAt) place.setOrigin(rigid.getWorldTransform().getOrigin());
    if (body->node()->WorldRotation() == solid.shownTurn) place.setRotation(rigid.getWorldTransform().getRotation());
    rigid.setWorldTransform(place);
    rigid.setInterpolationWorldTransform(place);
    solid.before = place;
    solid.Shown();
    space_->world.updateSingleAabb(&rigid);
    rigid.activate();
  }
}
// Shows each body between its places at the last two steps, because frames fall between steps, too. Otherwise bodies
// would move in jerks.
void PhysicsWorld::Interpolate() {
  SyncFromNodes();
  const float part = std::clamp(Time().sinceFixed / Time().fixedDelta, 0.f, 1.f);
  for (Body* body : space_->bodies) {
    auto& solid = *body->solid_;
    const btTransform& now = solid.rigid->getWorldTransform();
    bool still = now == solid.before;
    if (std::exchange(solid.still, still) && still) continue;
    solid.setWorldTransform(btTransform(solid.before.getRotation().slerp(now.getRotation(), part),
                                        solid.before.getOrigin().lerp(now.getOrigin(), part)));
  }
}
void PhysicsWorld::StepBy(float seconds) {
  if (seconds <= 0) return;
  SyncFromNodes();
  for (Body* body : space_->bodies) body->solid_->before = body->solid_->rigid->getWorldTransform();
  space_->world.stepSimulation(seconds, 0);
}
// Calls met(body, normal, atHull, atSeen) for each body whose hull the ray hits. The last two tell where it hits the
// hull and what is visible of the body, as fractions of the way.
template <class F>
void PhysicsWorld::AlongRay(Vec3 from, Vec3 way, uint32_t layers, F&& met) {
  SyncFromNodes();
  btCollisionWorld::AllHitsRayResultCallback hits(To(from), To(from + way));
  hits.m_collisionFilterGroup = -1;
  hits.m_collisionFilterMask = int(layers);
  space_->world.rayTest(hits.m_rayFromWorld, hits.m_rayToWorld, hits);
  for (int i = 0; i < hits.m_collisionObjects.size(); ++i) {
    auto* body = static_cast<Body*>(hits.m_collisionObjects[i]->getUserPointer());
    float hull = hits.m_hitFractions[i];
    met(*body, From(hits.m_hitNormalWorld[i]), hull, body->solid_->Meets(from, way, hull));
  }
}
RayHit PhysicsWorld::Ray(Vec3 from, Vec3 direction, float length, uint32_t layers) {
  const Vec3 way = Normalized(direction) * length;
  RayHit seen, close;
  float seenAt = 1, closeAt = 1;
  AlongRay(from, way, layers, [&](Body& body, Vec3 normal, float atHull, float atSeen) {
    auto take = [&](float at, float& nearest, RayHit& hit) {
      if (at > nearest) return;
      nearest = at;
      hit = {&body, from + way * at, normal, length * at};
    };
    take(atHull, closeAt, close);
    take(atSeen, seenAt, seen);
  });
  return seen ? seen : close;
}
std::vector<RayHit> PhysicsWorld::RayAll(Vec3 from, Vec3 direction, float length, uint32_t layers) {
  const Vec3 way = Normalized(direction) * length;
  std::vector<RayHit> hits;
  AlongRay(from, way, layers, [&](Body& body, Vec3 normal, float, float at) {
    if (at > 1) return;
    auto known = std::find_if(hits.begin(), hits.end(), [&](RayHit& h) { return h.body == &body; });
    if (known == hits.end()) known = hits.insert(hits.end(), {&body, {}, normal, 2 * length});
    if (length * at < known->distance) *known = {&body, from + way * at, normal, length * at};
  });
  std::sort(hits.begin(), hits.end(), [](RayHit& a, RayHit& b) { return a.distance < b.distance; });
  return hits;
}
std::vector<Ref<Body>> PhysicsWorld::InBox(Vec3 center, Vec3 half, Quat turn, uint32_t layers) {
  struct Found : btCollisionWorld::ContactResultCallback {
    std::vector<Ref<Body>> bodies;
    btScalar addSingleResult(btManifoldPoint&, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper* other, int, int) override {
      Ref<Body> body = static_cast<Body*>(other->getCollisionObject()->getUserPointer());
      if (std::find(bodies.begin(), bodies.end(), body) == bodies.end()) bodies.push_back(body);
      return 0;
    }
  } found;
  SyncFromNodes();
  btBoxShape shape(To(half));
  btCollisionObject box;
  box.setCollisionShape(&shape);
  box.setWorldTransform(btTransform(To(turn), To(center)));
  found.m_collisionFilterGroup = -1;
  found.m_collisionFilterMask = int(layers);
  space_->world.contactTest(&box, found);
  return found.bodies;
}
void PhysicsWorld::Add(Body& body) {
  body.within_ = this;
  auto& solid = *body.solid_;
  solid.index = space_->bodies.size();
  space_->bodies.push_back(&body);
  space_->world.addRigidBody(solid.rigid.get());
  solid.before = solid.rigid->getWorldTransform();
  solid.Shown();
  body.UseGravity(body.gravity_);
  body.SetCollides(body.collides_);
}
void PhysicsWorld::Remove(Body& body) {
  body.within_ = nullptr;
  if (!body.solid_) return;
  space_->WakeNeighbours(*body.solid_);
  space_->world.removeRigidBody(body.solid_->rigid.get());
  size_t at = body.solid_->index;
  space_->bodies[at] = space_->bodies.back();
  space_->bodies[at]->solid_->index = at;
  space_->bodies.pop_back();
  body.solid_.reset();
}

Body::Body() = default;
Body::~Body() = default;
void Body::SetWorld(Ref<PhysicsWorld> world) {
  bool running = bool(solid_);
  if (running) OnDisabled();
  world_ = world;
  if (running) OnEnabled();
}
void Body::OnEnabled() {
  if (!world_) world_ = &PhysicsWorld::Main();
  solid_ = std::make_unique<Solid>(*this);
  btRigidBody::btRigidBodyConstructionInfo info(1, solid_.get(), solid_->Build());
  info.m_rollingFriction = info.m_spinningFriction = kRolling;
  info.m_linearSleepingThreshold = kCalm;
  info.m_angularSleepingThreshold = kCalmTurn;
  solid_->rigid = std::make_unique<btRigidBody>(info);
  solid_->rigid->setUserPointer(this);
  Weigh();
  world_->Add(*this);
}
void Body::Weigh() {
  btRigidBody& rigid = *solid_->rigid;
  const bool within = rigid.isInWorld();
  if (within) world_->space_->world.removeRigidBody(&rigid);  // Bullet keeps static bodies in another list
  solid_->given = GivenTo(*this);
  float weight = *kind == BodyKind::Dynamic ? std::max(*mass, 0.001f) : 0;
  btVector3 inertia(0, 0, 0);
  if (weight > 0) rigid.getCollisionShape()->calculateLocalInertia(weight, inertia);
  rigid.setMassProps(weight, inertia);  // a mass of 0 makes it static
  rigid.updateInertiaTensor();
  rigid.setFriction(friction);
  rigid.setRestitution(bounce);
  rigid.setDamping(drag, turn_drag);
  const bool driven = *kind == BodyKind::Kinematic;
  const int flags = rigid.getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT;
  rigid.setCollisionFlags(driven ? btCollisionObject::CF_KINEMATIC_OBJECT : flags);
  rigid.forceActivationState(driven ? DISABLE_DEACTIVATION : ACTIVE_TAG);
  if (!within) return;
  world_->space_->world.addRigidBody(&rigid);
  UseGravity(gravity_);
  SetCollides(collides_);
}
void Body::Refit() {
  if (!solid_) return;
  auto& space = *world_->space_;
  btRigidBody& rigid = *solid_->rigid;
  space.WakeNeighbours(*solid_);
  space.broadphase.getOverlappingPairCache()->cleanProxyFromPairs(rigid.getBroadphaseProxy(), &space.dispatcher);
  rigid.setCollisionShape(solid_->Build());
  Weigh();
}
void Body::OnDisabled() {
  if (within_) within_->Remove(*this);
  solid_.reset();
}
void Body::UseGravity(bool use) {
  gravity_ = use;
  if (!solid_) return;
  solid_->rigid->setFlags(BT_DISABLE_WORLD_GRAVITY);
  solid_->rigid->setGravity(use ? world_->space_->world.getGravity() : btVector3(0, 0, 0));
  if (use) Wake();
}
void Body::SetCollides(bool collides) {
  collides_ = collides;
  if (!solid_) return;
  auto* proxy = solid_->rigid->getBroadphaseProxy();
  int layer = solid_->layer = node()->Layer();
  int group = collides ? int(1u << (layer & 31)) : 0, mask = collides ? int(world_->space_->layers.Of(layer)) : 0;
  if (proxy->m_collisionFilterGroup == group && proxy->m_collisionFilterMask == mask) return;
  proxy->m_collisionFilterGroup = group;
  proxy->m_collisionFilterMask = mask;
  auto& space = *world_->space_;
  space.WakeNeighbours(*solid_);
  space.broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &space.dispatcher);
  // Bullet looks for new pairs only when the box of a body is inserted again.
  space.world.refreshBroadphaseProxy(solid_->rigid.get());
  Wake();
}
void Body::Sleep() {
  if (!solid_) return;
  solid_->rigid->setLinearVelocity({0, 0, 0});
  solid_->rigid->setAngularVelocity({0, 0, 0});
  solid_->rigid->forceActivationState(ISLAND_SLEEPING);
}
void Body::Wake() {
  if (solid_) solid_->rigid->activate(true);
}
bool Body::Sleeping() const { return !solid_ || !solid_->rigid->isActive(); }
void Body::Push(Vec3 force) {
  if (!solid_) return;
  Wake();
  solid_->rigid->applyCentralForce(To(force));
}
void Body::Accelerate(Vec3 acceleration) { Push(acceleration * *mass); }
void Body::Twist(Vec3 torque) {
  if (!solid_) return;
  Wake();
  solid_->rigid->applyTorque(To(torque));
}
void Body::Explode(float power, Vec3 center, float radius) {
  Vec3 away = node()->WorldPosition() - center;
  float distance = away.Length();
  if (radius <= 0 || distance >= radius) return;
  Push((distance > 0 ? away / distance : Vec3{0, 1, 0}) * (power * (1 - distance / radius)));
}
Vec3 Body::Velocity() const { return solid_ ? From(solid_->rigid->getLinearVelocity()) : Vec3(); }
void Body::SetVelocity(Vec3 velocity) {
  if (!solid_) return;
  Wake();
  solid_->rigid->setLinearVelocity(To(velocity));
}
void Body::SetTurnSpeed(Vec3 degrees) {
  if (!solid_) return;
  Wake();
  solid_->rigid->setAngularVelocity(To(degrees / kDegrees));
}
Bounds Body::WorldBounds() const {
  if (!solid_) return {node()->WorldPosition(), {}};
  world_->SyncFromNodes();
  btVector3 low, high;
  solid_->rigid->getAabb(low, high);
  return {From((low + high) / 2), From((high - low) / 2)};
}
Vec3 Body::Nearest(Vec3 point) const {
  if (!solid_) return node()->WorldPosition();
  world_->SyncFromNodes();
  btSphereShape probe(0);
  btVoronoiSimplexSolver simplex;
  btGjkEpaPenetrationDepthSolver inside;
  btPointCollector nearest;
  auto measure = [&](const btCollisionShape& part, const btTransform& place) {
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = btTransform(btQuaternion::getIdentity(), To(point));
    input.m_transformB = place;
    btGjkPairDetector detector(&probe, static_cast<const btConvexShape*>(&part), &simplex, &inside);
    detector.getClosestPoints(input, nearest, nullptr);
  };
  const btTransform& place = solid_->rigid->getWorldTransform();
  if (auto* compound = solid_->compound.get())
    for (int i = 0; i < compound->getNumChildShapes(); ++i)
      measure(*compound->getChildShape(i), place * compound->getChildTransform(i));
  else
    measure(*solid_->rigid->getCollisionShape(), place);
  return nearest.m_hasResult && nearest.m_distance > 0 ? From(nearest.m_pointInWorld) : point;
}

}  // namespace engine
