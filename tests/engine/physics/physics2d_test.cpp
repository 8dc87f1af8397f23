#include "engine/physics/physics2d.h"

#include <gtest/gtest.h>

#include "engine/object/loop.h"
#include "engine/physics/triangulate.h"

using namespace engine;

namespace {

using Outlines = std::vector<std::vector<Vec2>>;
std::vector<Vec2> Square(Vec2 at, float half) {
  return {at + Vec2{-half, -half}, at + Vec2{half, -half}, at + Vec2{half, half}, at + Vec2{-half, half}};
}
float AreaOf(const Outlines& outlines) {
  float area = 0;
  for (auto& t : Triangulate(outlines))
    area += ((t[1].x - t[0].x) * (t[2].y - t[0].y) - (t[1].y - t[0].y) * (t[2].x - t[0].x)) / 2;
  return area;
}

TEST(Triangulate, KeepsTheAreaOfFormsWithHoles) {
  struct {
    Outlines outlines;
    float area;
  } cases[] = {
      {{Square({}, 2)}, 16},
      {{{{0, 0}, {4, 0}, {4, 4}, {2, 1}, {0, 4}}}, 10},
      {{Square({}, 4), Square({-2, 0}, 1), Square({2, 1}, 1), Square({1, -2.5f}, 0.5f)}, 64 - 4 - 4 - 1},
      {{Square({}, 4), Square({-2, 2}, 1), Square({2, -2}, 1)}, 64 - 4 - 4},
      {{Square({}, 4), Square({}, 3), Square({}, 1)}, 64 - 36 + 4},
      {{Square({}, 1), Square({5, 0}, 1)}, 8},
      {{{{0, 0}, {1, 0}}}, 0},
  };
  for (auto& c : cases) {
    EXPECT_NEAR(AreaOf(c.outlines), c.area, 1e-3);
    for (auto& o : c.outlines) std::reverse(o.begin(), o.end());
    EXPECT_NEAR(AreaOf(c.outlines), c.area, 1e-3);
  }
}

TEST(Triangulate, JoinsTrianglesIntoConvexPieces) {
  EXPECT_EQ(JoinConvex(Triangulate(Outlines{Square({}, 2)}), 8).size(), 1u);
  const Outlines panel{Square({}, 4), Square({-2, 0}, 1), Square({2, 1}, 1)};
  auto triangles = Triangulate(panel);
  auto pieces = JoinConvex(triangles, 8);
  EXPECT_LT(pieces.size(), triangles.size() / 2 + 1);
  float area = 0;
  for (auto& piece : pieces) {
    EXPECT_LE(piece.size(), 8u);
    for (size_t i = 0, k = piece.size() - 1; i < piece.size(); k = i++)
      area += (piece[k].x * piece[i].y - piece[i].x * piece[k].y) / 2;
  }
  EXPECT_NEAR(area, 64 - 8, 1e-3);
}

struct FlatTest : testing::Test {
  Ref<Node> board = Node::Make("Board");
  template <class F>
  Ref<Body2D> Make(Vec2 at, F set) {
    auto node = Node::Make("Body", board);
    node->SetActive(false);
    node->SetPosition(Vec3(at, 7));
    auto body = node->Add<Body2D>();
    set(*body);
    node->SetActive(true);
    return body;
  }
  void Run(double seconds) {
    for (double t = 0; t < seconds; t += 0.02) Step(0.02);
  }
  ~FlatTest() override {
    DestroyNow(board);
    Step(0);
  }
};

TEST_F(FlatTest, PanelHangsOnItsScrewsUntilTheyAreRemoved) {
  auto screw = [](Body2D& b) {
    b.kind = BodyKind::Static;
    b.radius = 0.4f;
  };
  auto left = Make({-2, 0}, screw), right = Make({2, 0}, screw);
  auto panel = Make({}, [](Body2D& b) {
    b.SetOutlines({{{-3, -1}, {3, -1}, {3, 1}, {-3, 1}}, Square({-2, 0}, 0.45f), Square({2, 0}, 0.45f)});
  });
  Run(4);
  EXPECT_NEAR(panel->node()->WorldPosition().y, 0, 0.2f);
  EXPECT_TRUE(panel->Sleeping());
  left->SetTrigger(true);
  Run(1);
  EXPECT_GT(std::abs(panel->node()->Angles().z - 180), 10);
  right->SetTrigger(true);
  Run(2);
  EXPECT_LT(panel->node()->WorldPosition().y, -5);
  EXPECT_EQ(panel->node()->WorldPosition().z, 7);
}

TEST_F(FlatTest, PanelSwingsOnItsLastHingeAndThenFalls) {
  auto pin = [](Body2D& b) {
    b.kind = BodyKind::Static;
    b.radius = 0.4f;
  };
  auto left = Make({-2, 0}, pin), right = Make({2, 0}, pin);
  auto panel = Make({}, [](Body2D& b) {
    b.turn_drag = 4;
    b.SetOutlines({{{-3, -1}, {3, -1}, {3, 1}, {-3, 1}}});
  });
  panel->TurnAbout(left, 3);
  panel->TurnAbout(right, 3);
  Run(2);
  EXPECT_NEAR(panel->node()->WorldPosition().y, 0, 0.01f);
  DestroyNow(left->node());
  Run(8);
  EXPECT_NEAR(panel->node()->WorldPosition().x, 2, 0.1f);
  EXPECT_NEAR(panel->node()->WorldPosition().y, -2, 0.1f);
  DestroyNow(right->node());
  Run(1);
  EXPECT_LT(panel->node()->WorldPosition().y, -5);
}

TEST_F(FlatTest, InvalidSettingsDontCrashTheGame) {
  auto body =
      Make({0, 0}, [](Body2D& b) { b.radius = 1, b.density = -1, b.drag = -3, b.turn_drag = -3, b.friction = -1; });
  Run(0.1);
  EXPECT_LT(body->node()->WorldPosition().y, 0);
}

TEST_F(FlatTest, FindsWhatACircleTouches) {
  auto ring = Make({}, [](Body2D& b) {
    b.kind = BodyKind::Static;
    b.SetOutlines({Square({}, 2), Square({}, 1)});
  });
  Ref<Body2D> found[2];
  auto& world = World2D::Main();
  EXPECT_EQ(world.Touching({}, 0.47f, found), 0u);
  EXPECT_EQ(world.Touching({0.7f, 0}, 0.47f, found), 1u);
  EXPECT_EQ(found[0], ring);
  EXPECT_EQ(world.Touching({0.7f, 0}, 0.47f, found, 1 << 5), 0u);
  EXPECT_TRUE(ring->Contains({1.5f, 0}));
  EXPECT_FALSE(ring->Contains({0, 0}));
}

TEST_F(FlatTest, BodiesMoveSmoothlyAtAnyFrameRate) {
  auto ball = Make({0, 100}, [](Body2D& b) { b.radius = 0.5f; });
  Run(1);
  for (int i = 0; i < 30; ++i) {
    float before = ball->node()->WorldPosition().y;
    Step(1 / 60.0);
    EXPECT_GT(before - ball->node()->WorldPosition().y, 0.1f) << i;
  }
}

}  // namespace
