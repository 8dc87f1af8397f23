#include "engine/scene/asset.h"
#include "modes/screw/play/screw_level.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/bench_game.h"

using namespace engine;

namespace {

// The fullest level, with all screws but one of each panel taken out at once: everything swings, strikes and falls.
struct Falling {
  std::shared_ptr<ScrewPlan> plan = std::make_shared<ScrewPlan>();
  Ref<Node> board;
  Own<ScrewBodies> bodies;
  Falling() {
    UseBuiltContent();
    ReadScrewPlan(LoadAsset<TextAsset>("ScrewGame/Config/ss_69")->Text(), *plan);
    Begin();
  }
  void Begin() {
    bodies = nullptr;
    if (board) DestroyNow(board);
    board = Node::Make("Board");
    bodies = New<ScrewBodies>(plan, board);
    for (int32_t i = 0; i < int32_t(plan->screws.size()); ++i)
      if (i % 3) bodies->Release(i);
  }
};
Falling& Board() {
  static auto* board = new Falling;
  return *board;
}

BENCH(
    step_of_a_falling_screw_board,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) Board().bodies->StepBy(0.02f);
        },
    .phoneMs = 1, .times = 100, .after = [] { Board().Begin(); });

// From the tap on "play" until the board is complete, without the picture that covers it.
BENCH(
    entering_a_screw_level,
    .ours =
        [](int times) {
          StartBenchGame();
          for (int i = 0; i < times; ++i) {
            GetStorage<StorageScrew>().mainLevel = 78;
            auto before = ScrewLevel::Current();
            Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
            while (!ScrewLevel::Current() || ScrewLevel::Current() == before ||
                   ScrewLevel::Current()->GetBoard().asleep)
              Step(kBenchFrame);
          }
        },
    .phoneMs = 500, .times = 3);

}  // namespace
