#include "engine/physics/physics2d.h"

#include <box2d/box2d.h>

#include <algorithm>
#include <utility>

#include "engine/object/loop.h"
#include "engine/physics/layer_pairs.h"
#include "engine/physics/place.h"
#include "engine/physics/triangulate.h"

namespace engine {
namespace {
b2Vec2 To(Vec2 v) { return {v.x, v.y}; }
Vec2 From(b2Vec2 v) { return {v.x, v.y}; }
// Smaller polygons are left out, long before Box2D would refuse them.
constexpr float kSmallestArea = 1e-5f;
constexpr int kVelocityRounds = 8, kPositionRounds = 3;

std::vector<World2D*>& Worlds() {
  static auto* worlds = new std::vector<World2D*>;
  return *worlds;
}
}  // namespace

GAME_COMPONENT(Body2D);

struct Body2D::Solid {
  b2Body* body = nullptr;
  Vec3 scale;
  b2Vec2 before{0, 0};  // the position before the last step
  float angleBefore = 0;
  bool still = true;
  Vec3 shownAt;  // where the last frame showed it, between two steps
  Quat shownTurn;
  void Show(Node& node, float part) {
    b2Vec2 at = (1 - part) * before + part * body->GetPosition();
    PlaceInWorld(node, Vec3(From(at), node.WorldPosition().z));
    node.SetWorldRotation(Quat::AngleAxis(Lerp(angleBefore, body->GetAngle(), part) * kDegrees, {0, 0, 1}));
    node.TakeMoved();
    shownAt = node.WorldPosition();
    shownTurn = node.WorldRotation();
  }
};

struct World2D::Space : b2ContactListener, b2ContactFilter {
  struct Meeting {
    Ref<Body2D> a, b;
    bool met;
  };
  b2World world{b2Vec2(0, -9.81f)};
  std::vector<Body2D*> bodies;
  LayerPairs layers;
  std::vector<Meeting> meetings;

  Space() {
    world.SetContactListener(this);
    world.SetContactFilter(this);
  }
  static Body2D* Of(b2Fixture* f) { return reinterpret_cast<Body2D*>(f->GetBody()->GetUserData().pointer); }
  void BeginContact(b2Contact* c) override { meetings.push_back({Of(c->GetFixtureA()), Of(c->GetFixtureB()), true}); }
  void EndContact(b2Contact* c) override { meetings.push_back({Of(c->GetFixtureA()), Of(c->GetFixtureB()), false}); }
  bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
    return layers.Of(Of(a)->node()->Layer()) >> (Of(b)->node()->Layer() & 31) & 1;
  }
  void ReportContacts() {
    auto told = std::move(meetings);
    meetings.clear();
    for (auto& m : told) {
      if (m.a && m.b) (m.met ? m.a->Met : m.a->Parted)(m.b);
      if (m.a && m.b) (m.met ? m.b->Met : m.b->Parted)(m.a);
    }
  }
};

World2D& World2D::Main() {
  static auto* main = New<World2D>().Release();
  return *main;
}
World2D::World2D() : space_(std::make_unique<Space>()) {
  [[maybe_unused]] static const bool hooked = AtStage(Stage::Physics, "flat physics", [] {
    for (auto* world : std::vector(Worlds())) world->StepBy(Time().fixedDelta);
  });
  [[maybe_unused]] static const bool glides = AtStage(Stage::Inbox, "flat physics between two steps", [] {
    for (auto* world : std::vector(Worlds())) world->Interpolate();
  });
  Worlds().push_back(this);
}
World2D::~World2D() {
  for (Body2D* body : space_->bodies) body->solid_.reset(), body->within_ = nullptr;
  std::erase(Worlds(), this);
}
void World2D::SetGravity(Vec2 gravity) { space_->world.SetGravity(To(gravity)); }
void World2D::SetLayersCollide(int a, int b, bool collide) { space_->layers.Set(a, b, collide); }
void World2D::SetContinuous(bool continuous) { space_->world.SetContinuousPhysics(continuous); }
void World2D::SyncFromNodes() {
  for (Body2D* body : space_->bodies) {
    if (!body->node()->TakeMoved()) continue;
    if (body->node()->WorldScale() != body->solid_->scale) body->Build();
    auto& mine = *body->solid_;
    b2Body* solid = mine.body;
    // If code has changed only the position or only the rotation, the other one continues from the body's true place,
    // not from where the last frame showed it.
    bool placed = body->node()->WorldPosition() != mine.shownAt,
         turned = body->node()->WorldRotation() != mine.shownTurn;
    solid->SetTransform(placed ? To(body->node()->WorldPosition().xy()) : solid->GetPosition(),
                        turned ? body->node()->WorldRotation().ToEuler().z / kDegrees : solid->GetAngle());
    if (placed) mine.before = solid->GetPosition();
    if (turned) mine.angleBefore = solid->GetAngle();
    solid->SetAwake(true);
  }
}
// Shows each dynamic body between its places at the last two steps, because frames fall between steps, too. Otherwise
// bodies would move in jerks.
void World2D::Interpolate() {
  SyncFromNodes();
  const float part = std::clamp(Time().sinceFixed / Time().fixedDelta, 0.f, 1.f);
  for (Body2D* body : space_->bodies) {
    auto& solid = *body->solid_;
    if (solid.body->GetType() != b2_dynamicBody) continue;
    bool still = solid.body->GetPosition() == solid.before && solid.body->GetAngle() == solid.angleBefore;
    if (std::exchange(solid.still, still) && still) continue;
    solid.Show(*body->node(), part);
  }
}
void World2D::StepBy(float seconds) {
  if (seconds <= 0 || space_->bodies.empty()) return;
  SyncFromNodes();
  for (Body2D* body : space_->bodies) {
    auto& solid = *body->solid_;
    solid.before = solid.body->GetPosition();
    solid.angleBefore = solid.body->GetAngle();
  }
  space_->world.Step(seconds, kVelocityRounds, kPositionRounds);
  for (Body2D* body : space_->bodies)
    if (auto& solid = *body->solid_; solid.body->GetType() == b2_dynamicBody && solid.body->IsAwake())
      solid.Show(*body->node(), 1);
  space_->ReportContacts();
}

namespace {
struct Found : b2QueryCallback {
  std::span<Ref<Body2D>> results;
  size_t count = 0;
  uint32_t layers;
  const b2Shape& probe;
  b2Transform place;
  Found(std::span<Ref<Body2D>> r, uint32_t l, const b2Shape& p, Vec2 at) : results(r), layers(l), probe(p) {
    place.Set(To(at), 0);
  }
  bool ReportFixture(b2Fixture* f) override {
    auto* body = reinterpret_cast<Body2D*>(f->GetBody()->GetUserData().pointer);
    if (!(layers >> (body->node()->Layer() & 31) & 1)) return true;
    for (size_t i = 0; i < count; ++i)
      if (results[i].get() == body) return true;
    if (b2TestOverlap(&probe, 0, f->GetShape(), 0, place, f->GetBody()->GetTransform())) results[count++] = body;
    return count < results.size();
  }
};
}  // namespace

size_t World2D::At(Vec2 point, std::span<Ref<Body2D>> results, uint32_t layers) {
  return Touching(point, 0, results, layers);
}
size_t World2D::Touching(Vec2 center, float radius, std::span<Ref<Body2D>> results, uint32_t layers) {
  if (results.empty()) return 0;
  SyncFromNodes();
  b2CircleShape probe;
  probe.m_radius = radius;
  Found found(results, layers, probe, center);
  b2AABB box;
  box.lowerBound = To(center - Vec2{radius, radius});
  box.upperBound = To(center + Vec2{radius, radius});
  space_->world.QueryAABB(&found, box);
  return found.count;
}

Body2D::Body2D() = default;
Body2D::~Body2D() = default;
void Body2D::SetWorld(Ref<World2D> world) {
  bool running = bool(solid_);
  if (running) OnDisabled();
  world_ = world;
  if (running) OnEnabled();
}
void Body2D::OnEnabled() {
  if (!world_) world_ = &World2D::Main();
  b2BodyDef def;
  def.type = *kind == BodyKind::Dynamic ? b2_dynamicBody : *kind == BodyKind::Static ? b2_staticBody : b2_kinematicBody;
  def.position = To(node()->WorldPosition().xy());
  def.angle = node()->WorldRotation().ToEuler().z / kDegrees;
  def.linearDamping = std::max(*drag, 0.f);
  def.angularDamping = std::max(*turn_drag, 0.f);
  def.userData.pointer = reinterpret_cast<uintptr_t>(this);
  solid_ = std::make_unique<Solid>();
  solid_->body = world_->space_->world.CreateBody(&def);
  solid_->before = def.position;
  solid_->angleBefore = def.angle;
  Build();
  node()->TakeMoved();
  world_->space_->bodies.push_back(this);
  within_ = world_.get();
}
void Body2D::OnDisabled() {
  if (!solid_) return;
  if (auto* world = std::exchange(within_, nullptr)) {
    // This also wakes the bodies that rested on it, because they lose their contacts.
    world->space_->world.DestroyBody(solid_->body);
    std::erase(world->space_->bodies, this);
  }
  solid_.reset();
}
void Body2D::Build() {
  b2Body* body = solid_->body;
  while (auto* fixture = body->GetFixtureList()) body->DestroyFixture(fixture);
  solid_->scale = node()->WorldScale();
  Vec2 scale = solid_->scale.xy();
  b2FixtureDef def;
  def.density = std::max(*density, 0.001f);
  def.friction = std::max(*friction, 0.f);
  def.restitution = bounce;
  def.isSensor = trigger;
  if (*radius > 0) {
    b2CircleShape circle;
    circle.m_radius = *radius * std::max(std::abs(scale.x), std::abs(scale.y));
    circle.m_p = To(*center * scale);
    def.shape = &circle;
    body->CreateFixture(&def);
    return;
  }
  std::vector<std::vector<Vec2>> scaled = outlines_;
  for (auto& outline : scaled)
    for (Vec2& p : outline) p = (p + *center) * scale;
  for (auto& piece : JoinConvex(Triangulate(scaled), b2_maxPolygonVertices)) {
    float area = 0;
    bool thin = false;
    b2Vec2 points[b2_maxPolygonVertices];
    for (size_t i = 0, k = piece.size() - 1; i < piece.size(); k = i++) {
      area += (piece[k].x * piece[i].y - piece[i].x * piece[k].y) / 2;
      points[i] = To(piece[i]);
      thin |= (piece[i] - piece[k]).Length() < b2_linearSlop;
    }
    if (area < kSmallestArea || (thin && piece.size() == 3)) continue;
    b2PolygonShape polygon;
    polygon.Set(points, int32_t(piece.size()));
    def.shape = &polygon;
    body->CreateFixture(&def);
  }
}
void Body2D::SetOutlines(std::vector<std::vector<Vec2>> outlines) {
  outlines_ = std::move(outlines);
  if (solid_) Build();
}
void Body2D::SetTrigger(bool on) {
  trigger = on;
  if (!solid_) return;
  for (auto* edge = solid_->body->GetContactList(); edge; edge = edge->next) edge->other->SetAwake(true);
  for (auto* f = solid_->body->GetFixtureList(); f; f = f->GetNext()) f->SetSensor(on);
}
void Body2D::TurnAbout(Ref<Body2D> pin, float friction) {
  if (!solid_ || !pin || !pin->solid_ || pin->within_ != within_) return;
  b2RevoluteJointDef def;
  def.Initialize(pin->solid_->body, solid_->body, pin->solid_->body->GetPosition());
  def.enableMotor = friction > 0;  // with a speed of 0, it works as friction
  def.maxMotorTorque = friction * solid_->body->GetMass();
  within_->space_->world.CreateJoint(&def);
}
void Body2D::Push(Vec2 force) {
  if (solid_) solid_->body->ApplyForceToCenter(To(force), true);
}
void Body2D::SetVelocity(Vec2 velocity) {
  if (solid_) solid_->body->SetAwake(true), solid_->body->SetLinearVelocity(To(velocity));
}
Vec2 Body2D::Velocity() const { return solid_ ? From(solid_->body->GetLinearVelocity()) : Vec2(); }
void Body2D::Wake() {
  if (solid_) solid_->body->SetAwake(true);
}
bool Body2D::Sleeping() const { return !solid_ || !solid_->body->IsAwake(); }
bool Body2D::Contains(Vec2 world) const {
  if (!solid_) return false;
  world_->SyncFromNodes();
  for (auto* f = solid_->body->GetFixtureList(); f; f = f->GetNext())
    if (f->TestPoint(To(world))) return true;
  return false;
}

}  // namespace engine
