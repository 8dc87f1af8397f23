#include "modes/match/level/match.h"

#include "config/t_match_config_manager.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/bench_game.h"

using namespace engine;

namespace {

constexpr int32_t kBusiest = 60;
constexpr size_t kToys = 300;

void Enter(int32_t level) {
  StartBenchGame();
  GetStorage<StorageTMatch>().mainLevel = level;
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = level;
  param->layoutCfg =
      *TMatchConfigManager::Instance()->GetLayout(level, TMatchConfigManager::Instance()->GetLevel(level)->LayoutId);
  auto before = Match::Current();
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param, true);
  while (!Match::Current() || Match::Current() == before || !Match::Current()->Rules().Begun()) Step(kBenchFrame);
}
Board& Full() {
  static const bool entered = [] {
    Enter(kBusiest);
    auto& board = Match::Current()->GetBoard();
    while (board.Toys().size() < kToys) board.Add(board.Toys()[board.Toys().size() % 40]->Id());
    for (int i = 0; i < 300; ++i) Step(kBenchFrame);
    return true;
  }();
  ::Keep(entered);
  return Match::Current()->GetBoard();
}

BENCH(
    a_full_level_at_rest,
    .ours =
        [](int times) {
          Full();
          for (int i = 0; i < times; ++i) Step(kBenchFrame);
        },
    .most_ms = 4, .times = 120);
BENCH(
    a_full_level_turned_over,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) {
            if (i % 30 == 0) Full().ShuffleAll();
            Step(kBenchFrame);
          }
        },
    .most_ms = 9, .times = 120);
BENCH(
    entering_a_level,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) Enter(kBusiest - 1);
        },
    .most_ms = 500, .times = 3);

}  // namespace
