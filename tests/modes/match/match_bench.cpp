#include "modes/match/level/match.h"

#include <algorithm>
#include <ctime>

#include "config/t_match_config_manager.h"
#include "engine/draw/renderer.h"
#include "engine/object/pace.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/bench_game.h"

using namespace engine;

namespace {

constexpr int32_t kBusiest = 60;
constexpr size_t kToys = 210;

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
  UseResult(entered);
  return Match::Current()->GetBoard();
}

// Returns a count of a frame on a phone's screen, with more toys than any level has, lying as they fell.
double Drawn(int Renderer::Counts::* what) {
  Renderer::Open({.width = 1080, .height = 1920, .samples = 0});
  auto& board = Full();
  while (board.Toys().size() < 300) board.Add(board.Toys()[board.Toys().size() % 40]->Id());
  for (int i = 0; i < 300; ++i) Step(kBenchFrame);
  board.ShuffleAll();
  for (int i = 0; i < 12; ++i) Step(kBenchFrame);
  return Renderer::LastFrame().*what;
}

BENCH(triangles_of_a_full_heap, .amount = [] { return Drawn(&Renderer::Counts::meshTriangles); }, .most = 250000);
BENCH(draw_calls_of_a_full_heap, .amount = [] { return Drawn(&Renderer::Counts::drawCalls); }, .most = 60);
BENCH(
    a_full_level_at_rest,
    .ours =
        [](int times) {
          Full();
          for (int i = 0; i < times; ++i) Step(kBenchFrame);
        },
    .phoneMs = 3, .times = 120);
BENCH(
    a_full_level_turned_over,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) {
            if (i % 30 == 0) Full().ShuffleAll();
            Step(kBenchFrame);
          }
        },
    .phoneMs = 15, .times = 120);
// If a frame lasts as long as its work, late frames mustn't make the next ones even later.
BENCH(
    a_full_level_turned_over_on_a_phone,
    .ours =
        [](int times) {
          constexpr double kPhone = 5;
          LimitPhysicsTime(0.008 / kPhone);
          double last = kBenchFrame;
          for (int i = 0; i < times; ++i) {
            if (i % 30 == 0) Full().ShuffleAll();
            const auto start = std::clock();
            Step(last);
            last = std::max(kBenchFrame, kPhone * double(std::clock() - start) / CLOCKS_PER_SEC);
          }
        },
    .phoneMs = 16.7, .times = 120);
BENCH(
    entering_a_level,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) Enter(kBusiest - 1);
        },
    .phoneMs = 500, .times = 3);

}  // namespace
