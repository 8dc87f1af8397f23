#include "engine/draw/arrange.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Arrange, KeepsPicturesApartAndWastesLittleSpace) {
  std::vector<Extent> pictures;
  int area = 0;
  for (int i = 0; i < 40; ++i) {
    pictures.push_back({100 + i * 37 % 200, 90 + i * 53 % 260});
    area += pictures.back().width * pictures.back().height;
  }
  auto found = Arrange(pictures);
  ASSERT_TRUE(found);
  EXPECT_GT(area, found->width * found->height * 0.8);
  constexpr int kApart = 4;
  for (size_t i = 0; i < pictures.size(); ++i) {
    auto [x, y] = found->places[i];
    auto [width, height] = pictures[i];
    EXPECT_TRUE(x >= kApart && y >= kApart && x + width + kApart <= found->width &&
                y + height + kApart <= found->height);
    for (size_t j = 0; j < i; ++j) {
      auto other = found->places[j];
      EXPECT_TRUE(x + width + kApart <= other.x || other.x + pictures[j].width + kApart <= x ||
                  y + height + kApart <= other.y || other.y + pictures[j].height + kApart <= y)
          << i << " and " << j;
    }
  }
}

TEST(Arrange, FailsIfThePicturesDontFit) {
  EXPECT_FALSE(Arrange({{2045, 10}}));
  EXPECT_FALSE(Arrange(std::vector<Extent>(5, {2000, 1000})));
}
