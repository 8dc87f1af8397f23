#include "engine/physics/physics.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/draw/solid.h"
#include "engine/object/loop.h"
#include "engine/physics/reserved/touched_bodies.h"
#include "engine/scene/asset.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"

using namespace engine;

namespace {

struct PhysicsTest : testing::Test {
  Ref<Node> room = Node::Make("Room");
  Ref<Body> Box(Vec3 at, BodyKind kind = BodyKind::Dynamic, Vec3 size = {1, 1, 1}, int layer = 0) {
    auto node = Node::Make("Box", room);
    node->SetActive(false);
    node->SetPosition(at);
    node->SetLayer(layer);
    node->Add<Shape>()->size = size;
    auto body = node->Add<Body>();
    body->kind = kind;
    node->SetActive(true);
    return body;
  }
  void Run(double seconds) {
    for (double t = 0; t < seconds; t += 0.02) Step(0.02);
  }
  ~PhysicsTest() override {
    DestroyNow(room);
    Step(0);
  }
};

TEST_F(PhysicsTest, BoxFallsOnTheFloorAndSleeps) {
  Box({0, -0.5f, 0}, BodyKind::Static, {20, 1, 20});
  auto box = Box({0, 3, 0});
  Run(5);
  EXPECT_NEAR(box->node()->WorldPosition().y, 0.5f, 0.05f);
  EXPECT_TRUE(box->Sleeping());
  box->Push({0, 800, 0});
  EXPECT_FALSE(box->Sleeping());
  Run(0.1);
  EXPECT_GT(box->node()->WorldPosition().y, 0.8f);
}

TEST_F(PhysicsTest, SleepingBodyFallsWhenItsSupportIsRemoved) {
  Box({0, -0.5f, 0}, BodyKind::Static, {20, 1, 20});
  void (*ways[])(Body&) = {[](Body& b) { b.SetCollides(false); }, [](Body& b) { b.node()->SetPosition({9, 9, 9}); },
                           [](Body& b) { b.node()->SetActive(false); }};
  for (auto go : ways) {
    auto below = Box({0, 0.5f, 0}), above = Box({0, 1.5f, 0});
    Run(3);
    ASSERT_TRUE(above->Sleeping());
    below->UseGravity(false);
    below->Sleep();
    go(*below);
    Run(1);
    EXPECT_NEAR(above->node()->WorldPosition().y, 0.5f, 0.05f);
    for (auto& box : {below, above}) DestroyNow(box->node());
  }
}

TEST_F(PhysicsTest, BodiesMoveSmoothlyAtAnyFrameRate) {
  auto box = Box({0, 100, 0});
  box->UseGravity(false);
  box->SetVelocity({0, -6, 0});
  Run(0.1);
  for (int i = 0; i < 60; ++i) {
    float before = box->node()->WorldPosition().y;
    Step(1 / 60.0);
    EXPECT_NEAR(before - box->node()->WorldPosition().y, 0.1f, 0.002f);
  }
}

TEST_F(PhysicsTest, QueriesFindBodiesWhereCodeMovedThem) {
  auto box = Box({0, 0, 0}, BodyKind::Static, {1, 1, 1}, 3);
  auto& world = PhysicsWorld::Main();
  EXPECT_TRUE(world.Ray({0, 5, 0}, {0, -1, 0}, 100, 1 << 3));
  EXPECT_FALSE(world.Ray({0, 5, 0}, {0, -1, 0}, 100, 1 << 4));
  room->SetPosition({50, 0, 0});
  EXPECT_FALSE(world.Ray({0, 5, 0}, {0, -1, 0}, 100));
  auto hit = world.Ray({50, 5, 0}, {0, -1, 0}, 100);
  EXPECT_EQ(hit.body, box);
  EXPECT_NEAR(hit.distance, 4.5f, 0.01f);
  EXPECT_NEAR(box->WorldBounds().center.x, 50, 1e-3);
  box->SetCollides(false);
  EXPECT_FALSE(world.Ray({50, 5, 0}, {0, -1, 0}, 100));
  box->SetCollides(true);
  EXPECT_TRUE(world.Ray({50, 5, 0}, {0, -1, 0}, 100));
}

TEST_F(PhysicsTest, RaysHitTheVisibleShape) {
  auto make = [&](Vec3 at, const char* xml) {
    auto node = Node::Make("Toy", room);
    node->SetActive(false);
    node->SetPosition(at);
    auto mesh = std::make_shared<MeshShape>();
    EXPECT_TRUE(BuildSolid(xml, *mesh));
    node->Add<Shape>()->mesh = mesh;
    auto body = node->Add<Body>();
    node->SetActive(true);
    return body;
  };
  auto ring = make({0, 2, 0}, R"(<Solid><Tube ring="1" r=".2"/></Solid>)");
  auto ball = make({0, 0, 0}, R"(<Solid><Puff size=".5 .5 .5"/></Solid>)");
  auto down = [](float x) { return PhysicsWorld::Main().Ray({x, 5, 0}, {0, -1, 0}, 100); };
  EXPECT_EQ(down(1).body, ring);
  EXPECT_NEAR(down(1).point.y, 2.2f, 0.05f);
  EXPECT_EQ(down(0).body, ball) << "the ray passes through the ring's hole";
  EXPECT_EQ(down(0.65f).body, ring) << "a near miss counts if nothing else is hit";
  EXPECT_FALSE(down(1.5f));
}

TEST_F(PhysicsTest, FindsBodiesAlongRaysAndInBoxes) {
  PhysicsWorld::Main().SetGravity({});
  auto near = Box({0, 0, 2}), far = Box({0, 0, 5}, BodyKind::Static),
       hidden = Box({0, 0, 8}, BodyKind::Dynamic, {1, 1, 1}, 3);
  auto aside = Box({3, 0, 2});
  Step(0);
  auto hits = PhysicsWorld::Main().RayAll({0, 0, 0}, {0, 0, 1}, 20, ~(1u << 3));
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].body, near);
  EXPECT_EQ(hits[1].body, far);
  EXPECT_NEAR(hits[1].distance, 4.5f, 0.01f);
  auto inside = PhysicsWorld::Main().InBox({0, 0, 5}, {1, 1, 3.2f}, {}, ~0u);
  EXPECT_THAT(inside, testing::UnorderedElementsAre(near, far, hidden));
  EXPECT_THAT(PhysicsWorld::Main().InBox({3, 1, 2}, {0.1f, 1, 0.1f}), testing::ElementsAre(aside));
  Vec3 point = near->Nearest({0.2f, 4, 2});
  EXPECT_LT((point - Vec3{0.2f, 0.5f, 2}).Length(), 0.01f);
  EXPECT_EQ(near->Nearest({0.2f, 0.1f, 2}), Vec3(0.2f, 0.1f, 2));
  PhysicsWorld::Main().SetGravity({0, -9.81f, 0});
}

TEST_F(PhysicsTest, BodyKeepsItsPlaceWhileScaledToZero) {
  PhysicsWorld::Main().SetGravity({});
  auto crate = Node::Make("Crate", room);
  auto own = Box({-1, 2, 3}), inside = Box({1, 2, 3});
  inside->node()->SetParent(crate);
  Step(0.02);
  for (Ref<Node> scaled : {own->node(), crate.get()}) {
    scaled->SetScale(0);
    Run(0.2);
    scaled->SetScale(1);
    Run(0.2);
  }
  EXPECT_LT((own->node()->WorldPosition() - Vec3{-1, 2, 3}).Length(), 0.01f);
  EXPECT_LT((inside->node()->WorldPosition() - Vec3{1, 2, 3}).Length(), 0.01f);
  PhysicsWorld::Main().SetGravity({0, -9.81f, 0});
}

TEST_F(PhysicsTest, BodiesFallThroughLayersTheyDontCollideWith) {
  auto& world = PhysicsWorld::Main();
  Box({0, -0.5f, 0}, BodyKind::Static, {20, 1, 20}, 5);
  world.SetLayersCollide(5, 6, false);
  auto falls = Box({0, 1, 0}, BodyKind::Dynamic, {1, 1, 1}, 6);
  auto stays = Box({3, 1, 0}, BodyKind::Dynamic, {1, 1, 1}, 7);
  Run(1.5);
  EXPECT_LT(falls->node()->WorldPosition().y, -3);
  EXPECT_GT(stays->node()->WorldPosition().y, 0);
  world.SetLayersCollide(5, 6, true);
}

TEST_F(PhysicsTest, ManualWorldMovesOnlyWhenStepped) {
  auto box = Box({0, 3, 0});
  {
    PhysicsWorld::ManualStep manual(&PhysicsWorld::Main());
    Run(0.5);
    EXPECT_EQ(box->node()->WorldPosition().y, 3);
    PhysicsWorld::Main().StepBy(0.1f);
    EXPECT_LT(box->node()->WorldPosition().y, 3);
  }
  box->UseGravity(false);
  box->SetVelocity({});
  float y = box->node()->WorldPosition().y;
  Run(0.5);
  EXPECT_NEAR(box->node()->WorldPosition().y, y, 1e-3);
}

TEST_F(PhysicsTest, ExplosionPushesOnlyWithinItsRadius) {
  auto close = Box({1, 0, 0}), far = Box({5, 0, 0});
  for (auto& b : {close, far}) b->UseGravity(false);
  for (auto& b : {close, far}) b->Explode(450, {}, 4);
  Run(0.1);
  EXPECT_GT(close->node()->WorldPosition().x, 1.3f);
  EXPECT_EQ(far->node()->WorldPosition().x, 5);
}

TEST_F(PhysicsTest, ScalingDoesNotSlowAMovingBody) {
  for (bool scaled : {false, true}) {
    auto box = Box({0, 50, 0});
    box->UseGravity(false);
    box->SetVelocity({10, 0, 0});
    for (int i = 0; i < 60; ++i) {
      if (scaled) box->node()->SetScale(1 + 0.01f * float(i));
      Step(1 / 60.0);
    }
    EXPECT_NEAR(box->node()->WorldPosition().x, 10, 0.4f) << scaled;
    DestroyNow(box->node());
  }
}

TEST_F(PhysicsTest, WorldCanBeDestroyedBeforeItsBodies) {
  auto world = New<PhysicsWorld>();
  for (int i = 0; i < 20; ++i) Box({0, float(i) * 0.8f, 0})->SetWorld(world);
  Run(0.2);
  world = nullptr;
  Destroy(room);
  Step(0.02);
  room = Node::Make("Room");
}

TEST_F(PhysicsTest, BodyFollowsItsNodeToAnotherLayer) {
  auto box = Box({0, 3, 0}, BodyKind::Static);
  box->node()->SetLayer(17);
  EXPECT_EQ(PhysicsWorld::Main().Ray({0, 9, 0}, {0, -1, 0}, 20, 1u << 17).body, box);
}

TEST_F(PhysicsTest, ScaleAffectsCollisionsOnlyAfterRefit) {
  Box({0, -0.5f, 0}, BodyKind::Static, {20, 1, 20});
  auto box = Box({0, 0.5f, 0}), beside = Box({1.05f, 0.5f, 0});
  Run(2);
  ASSERT_TRUE(beside->Sleeping());
  const Vec3 at = beside->node()->WorldPosition();
  box->node()->SetScale(1.4f);
  Run(0.5);
  EXPECT_TRUE(beside->Sleeping());
  EXPECT_EQ(beside->node()->WorldPosition(), at);
  box->Refit();
  Run(0.5);
  EXPECT_GT(beside->node()->WorldPosition().x, at.x + 0.05f);
}

TEST_F(PhysicsTest, ChangedSettingsApplyToARunningBody) {
  auto box = Box({0, 3, 0}, BodyKind::Static);
  Run(0.5);
  EXPECT_EQ(box->node()->WorldPosition().y, 3);
  box->kind = BodyKind::Dynamic;
  Run(0.5);
  EXPECT_LT(box->node()->WorldPosition().y, 2.5f);
  for (auto kind : {BodyKind::Kinematic, BodyKind::Dynamic}) {
    box->kind = kind;
    box->SetVelocity({});
    Run(0.1);
    float before = box->node()->WorldPosition().y;
    Run(0.4);
    EXPECT_EQ(box->node()->WorldPosition().y < before - 0.1f, kind == BodyKind::Dynamic);
  }
  box->UseGravity(false);
  box->mass = 4;
  box->SetVelocity({});
  box->Push({200, 0, 0});
  Run(0.1);
  EXPECT_NEAR(box->Velocity().x, 200 * 0.02f / 4, 0.05f);
}

TEST_F(PhysicsTest, BodyMovedAndMadeKinematicAtOnceStaysThere) {
  auto box = Box({0, 3, 0});
  Run(0.1);
  box->node()->SetWorldPosition({5, 1, 0});
  box->kind = BodyKind::Kinematic;
  Run(0.2);
  EXPECT_EQ(box->node()->WorldPosition(), Vec3(5, 1, 0));
}

TEST_F(PhysicsTest, InstantiatingASolidAssetCreatesATouchableBody) {
  auto before = SetAssetReader([](std::string_view kind, std::string_view, std::string& bytes) {
    if (kind == "solid") bytes = R"(<Solid><Puff size="2 .5 .5"/></Solid>)";
    return kind == "solid";
  });
  auto toy = Instantiate("Toys/log", room);
  SetAssetReader(before.read, before.complete);
  ASSERT_TRUE(toy);
  toy->Get<Body>()->UseGravity(false);
  auto down = [](float x) { return PhysicsWorld::Main().Ray({x, 5, 0}, {0, -1, 0}, 100).body; };
  EXPECT_EQ(down(1.8f), toy->Get<Body>());
  EXPECT_FALSE(down(2.2f));

  auto camera = Node::Make("Camera", room)->Add<Camera>();
  camera->node()->SetPosition({0, 0, -20});
  camera->half_height = 9.6f;
  SetScreenSize({1080, 1920});
  EXPECT_EQ(TouchedBody({540 + 180, 960}), toy.get());
  EXPECT_EQ(TouchedBody({540 + 230, 960}), nullptr);
  camera->layers = 1 << 3;
  EXPECT_EQ(TouchedBody({540, 960}), nullptr);
}

}  // namespace
