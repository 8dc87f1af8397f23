#include "modes/match/reserved/orders.h"

#include <gtest/gtest.h>

#include <set>

namespace {

std::string Said(const GridCells& cells) {
  std::string text;
  for (auto& cell : cells) text += std::to_string(cell.column) + std::to_string(cell.row) + " ";
  return text;
}

TEST(CellOrders, VisitCellsInTheExpectedOrder) {
  EXPECT_EQ(Said(SpiralFromCenter(3, 3)), "11 21 22 12 02 01 00 10 20 ");
  EXPECT_EQ(Said(SpiralFromCenter(1, 5)), "02 03 01 04 00 ");
  GridCells snake{{0, 0}, {0, 1}, {0, 2}, {1, 0}, {1, 1}, {1, 2}, {2, 0}, {2, 1}, {2, 2}};
  SortSnake(snake, false, 0, true);
  EXPECT_EQ(Said(snake), "00 10 20 21 11 01 02 12 22 ");
  SortSnake(snake, false, 1, true);
  EXPECT_EQ(Said(snake), "01 11 21 22 12 02 20 10 00 ");
  EXPECT_EQ(Said(ThreesOfSnake(3, 3)).substr(0, 9), "21 11 01 ");
  EXPECT_EQ(ThreesThatTouch(4, 3).size(), 12u);
  EXPECT_EQ(ThreesThatTouch(5, 2).size(), 9u) << "the tenth cell is left over";
  EXPECT_TRUE(SpiralFromCenter(0, 3).empty());
}

TEST(CellOrders, TidyEndsKeepsTheMiddleAndCompleteTriples) {
  for (auto [columns, rows] : {std::pair{3, 8}, {8, 3}, {2, 9}, {1, 6}, {4, 4}})
    for (uint64_t seed = 1; seed < 20; ++seed) {
      engine::Random chance(seed);
      const auto walk = WalkOver(columns, rows, chance);
      auto tidy = walk;
      TidyEnds(tidy, columns, rows);
      if (columns == rows) {
        EXPECT_EQ(tidy, walk);
        continue;
      }
      const size_t middle = size_t(std::min(columns, rows)) * size_t(std::min(columns, rows) + 1);
      EXPECT_EQ(GridCells(tidy.begin(), tidy.begin() + long(middle)),
                GridCells(walk.begin(), walk.begin() + long(middle)));
      EXPECT_EQ((tidy.size() - middle) % 3, 0u);
      std::set<std::pair<int32_t, int32_t>> once;
      for (auto& cell : tidy) EXPECT_TRUE(once.emplace(cell.column, cell.row).second);
    }
}

}  // namespace
