#include "engine/draw/solid.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/draw/mesh.h"

using namespace engine;

namespace {

MeshShape Build(const char* xml) {
  MeshShape mesh;
  EXPECT_TRUE(BuildSolid(xml, mesh));
  return mesh;
}

// Returns how far the thing extends from the y axis in a direction, given in degrees from z.
float Reach(const MeshShape& mesh, float degrees) {
  float angle = degrees * 3.14159265f / 180, reach = 0;
  for (auto& corner : mesh.corners) {
    float along = corner.at.x * std::sin(angle) + corner.at.z * std::cos(angle);
    float beside = corner.at.x * std::cos(angle) - corner.at.z * std::sin(angle);
    if (std::abs(beside) < 0.01f) reach = std::max(reach, along);
  }
  return reach;
}

TEST(Solid, FlatSidesOfBoxesAreLitEvenly) {
  int flat = 0;
  for (auto& corner : Build(R"(<Solid><Box size="2 1 2" round=".1"/></Solid>)").corners)
    if (corner.at.y > 0.499f) {
      EXPECT_NEAR(corner.normal.y, 1, 1e-4f);
      ++flat;
    }
  EXPECT_GT(flat, 4);
}
TEST(Solid, PuffsAndLathesFollowTheShapeAttribute) {
  auto wedge = Build(R"(<Solid><Lathe points="0 -.5 1 -.5 1 .5 0 .5" shape="star3"/></Solid>)");
  for (float corner : {0.f, 120.f, 240.f}) EXPECT_GT(Reach(wedge, corner), Reach(wedge, corner + 60) * 1.3f);
  auto heart = Build(R"(<Solid><Puff shape="heart"/></Solid>)");
  EXPECT_LT(Reach(heart, 180), Reach(heart, 132) * 0.8f);  // the notch between its halves
  EXPECT_LT(Reach(heart, 48), Reach(heart, 0) * 0.95f);    // the tip
  EXPECT_NEAR(Reach(heart, 132), Reach(heart, -132), 1e-3f);
}

TEST(Solid, AreShownWithoutTheirUnknownParts) {
  const char* newer = "<Solid><Puff/><Spiral/></Solid>";
  MeshShape mesh;
  EXPECT_FALSE(BuildSolid(newer, mesh));
  EXPECT_TRUE(Mesh::Decode(newer, ""));
}

TEST(Solid, CoarserLevelsHaveFewerTrianglesAndTheSameSize) {
  auto whole = std::static_pointer_cast<Mesh>(Mesh::Decode(
      R"(<Solid><Puff/><Puff shape="star5" at="0 1 0" size=".5 .5 .2"/><Box at="0 -1 0"/><Puff at="1 0 0" size=".08 .08 .08"/>
         <Tube line="0 0 0 1 1 0" r=".1"/><Tube ring=".8" r=".2"/><Lathe points="0 -1 .5 -1 .5 1 0 1"/></Solid>)",
      ""));
  ASSERT_TRUE(whole);
  for (size_t level = 1; level <= whole->rougher.size(); ++level) {
    const MeshShape &finer = whole->Level(level - 1), &rougher = whole->Level(level);
    EXPECT_LT(rougher.triangles.size(), finer.triangles.size() * 0.8f);
    EXPECT_LT(rougher.casting, finer.casting);
    EXPECT_GT(rougher.casting, 0u);
    EXPECT_LT((rougher.bounds.extents - whole->bounds.extents).Length(), 0.15f);
  }
}

}  // namespace
