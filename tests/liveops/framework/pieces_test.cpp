#include <gtest/gtest.h>

#include "config/rows/event_luck.h"
#include "engine/data/random.h"
#include "liveops/framework/contests.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/ladder.h"
#include "liveops/framework/level_streak.h"

TEST(LevelPay, GrowsWithStreakAndDifficulty) {
  struct Case {
    std::vector<int32_t> steps;
    int32_t streak;
    std::vector<int32_t> factors;
    int32_t difficulty, pay;
  };
  for (auto& c : {Case{{1, 2, 3}, 0, {}, 0, 1}, Case{{1, 2, 3}, 7, {}, 0, 3}, Case{{}, 3, {1, 2}, 2, 2},
                  Case{{1, 2, 3}, 2, {1, 2}, 2, 6}, Case{{1, 2, 3}, 2, {1, 2}, 3, 3}, Case{{5}, -1, {}, 1, 1}})
    EXPECT_EQ(LevelPay(c.steps, c.streak, c.factors, c.difficulty), c.pay);
}

TEST(CatchUp, RunsEachStepOnceAndNoneTooEarly) {
  std::vector<int64_t> at;
  auto step = [&](int64_t time) { at.push_back(time); };
  int64_t last = CatchUp(1000, 300, 1899, step);
  EXPECT_EQ(last, 1600);
  last = CatchUp(last, 300, 1899, step);
  last = CatchUp(last, 300, 1900, step);
  EXPECT_EQ(at, (std::vector<int64_t>{1300, 1600, 1900}));
  EXPECT_EQ(CatchUp(5, 0, 1'000'000, step), 5) << "an interval of 0 runs no steps";
}

TEST(Ladder, FindsTheRowsFilledBetweenTwoScores) {
  std::vector<MarblesReward> rows(3);
  for (size_t i = 0; i < rows.size(); ++i) rows[i].NeedScore = int32_t(i + 1) * 10;
  EXPECT_EQ(CompletedRows(rows, 9), 0u);
  EXPECT_EQ(CompletedRows(rows, 30), 3u);
  EXPECT_EQ(FilledBetween(rows, 9, 20), (std::vector<const MarblesReward*>{&rows[0], &rows[1]}));
  EXPECT_TRUE(FilledBetween(rows, 20, 29).empty());
}

TEST(DrawPercent, DrawsEachEntryAccordingToItsPercentage) {
  engine::Chance().Seed(7);
  constexpr int32_t kDraws = 100'000;
  std::vector<int32_t> times(4);
  for (int32_t i = 0; i < kDraws; ++i) ++times[size_t(DrawPercent({40, 25, 20, 15}))];
  const int32_t percents[] = {41, 25, 20, 14};  // the upper limit of the first one belongs to it
  for (size_t i = 0; i < times.size(); ++i) EXPECT_NEAR(times[i], percents[i] * kDraws / 100, kDraws / 200) << i;
  for (int32_t i = 0; i < 200; ++i) EXPECT_LT(DrawPercent({10, 10}), 2) << "the last entry gets the rest up to 100";
  EXPECT_EQ(DrawPercent({}), -1);
}
