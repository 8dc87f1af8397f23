#include "tools/bundler/outline.h"

#include <gtest/gtest.h>

namespace {

// '#' is opaque. Each character stands for 10 × 10 pixels.
std::vector<std::vector<engine::Vec2>> Trace(std::initializer_list<std::string_view> rows) {
  constexpr int kSize = 10;
  int width = int(rows.begin()->size()) * kSize, height = int(rows.size()) * kSize;
  std::vector<float> alpha;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) alpha.push_back(rows.begin()[y / kSize][size_t(x / kSize)] == '#' ? 1 : 0);
  return TraceOutlines(alpha, width, height, 1);
}
float Area(const std::vector<engine::Vec2>& loop) {
  float area = 0;
  for (size_t i = 0; i < loop.size(); ++i) {
    auto a = loop[i], b = loop[(i + 1) % loop.size()];
    area += (a.x * b.y - a.y * b.x) / 2;
  }
  return area;
}

}  // namespace

TEST(Outline, FollowsShapesAndTheirHoles) {
  auto plate = Trace({"####", "#..#", "####"});
  ASSERT_EQ(plate.size(), 2u);
  EXPECT_EQ(plate[0].size(), 4u);
  EXPECT_FLOAT_EQ(Area(plate[0]), 1200);
  EXPECT_FLOAT_EQ(Area(plate[1]), -200) << "a hole runs the other way round";
}

TEST(Outline, SeparatesShapesThatTouchAtACorner) {
  auto two = Trace({"#.", ".#"});
  ASSERT_EQ(two.size(), 2u);
  for (auto& loop : two) EXPECT_FLOAT_EQ(Area(loop), 100);
  EXPECT_TRUE(Trace({"..", ".."}).empty());
}
