#include <cstdlib>

#include "tests/modes/match/solver.h"

using namespace engine;

namespace {

// With GAME_LEVELS="1 60", plays all these levels and prints how hard each one is. Otherwise plays only a few examples.
TEST(Levels, CanBeWonInTheirTime) {
  std::vector<int32_t> levels{12};
  int32_t from = 0, to = 0;
  const char* asked = std::getenv("GAME_LEVELS");
  if (asked && std::sscanf(asked, "%d %d", &from, &to) == 2) {
    levels.clear();
    for (int32_t level = from; level <= to; ++level) levels.push_back(level);
  }
  for (int32_t level : levels) {
    MatchPlayer player(level);
    player.param->layoutCfg = Progress::NextLayout();
    auto report = Solver(player, uint64_t(level)).Play();
    const int32_t difficulty = player.param->layoutCfg.DifficultyMark;
    if (asked)
      std::printf("level %3d difficulty %d toys %3zu taps %3d time %3.0f%% in view %3.0f%% bar %zu %s\n", level,
                  difficulty, report.toys, report.taps, report.part * 100, report.inView * 100, report.most,
                  report.won ? "won" : "LOST");
    EXPECT_TRUE(report.won) << "level " << level << " after " << report.taps << " taps";
    EXPECT_LT(report.part, difficulty == 1 ? 0.8f : 1.6f) << "level " << level;
  }
}

}  // namespace
