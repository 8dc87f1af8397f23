/*
 * Registers a few systems and a state with the macros, in a deliberately mixed order, then lets
 * AddSubSystems and AddStates create them. Constructors and Init append digits to a shared string,
 * which reveals the order of creation. A captured log shows the reports about a duplicate name and
 * a failing Init.
 */
#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/fsm.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

std::string order;

// Subsystems for places of the list that would otherwise be empty in this test.
struct TimeTickModel : GlobalSystem<TimeTickModel> {
  TimeTickModel() { order += "1"; }
};
struct CrossDaysModel : GlobalSystem<CrossDaysModel>, IInitable {
  // The digit is written before the throw, so the order string proves that Init was reached
  // although the system is discarded.
  void Init() override {
    order += "2";
    throw std::runtime_error("broken");
  }
};
// A common base for two systems. Each Twin<N> still needs its own Instance(), which the pointer
// comparison in the test checks.
struct Twins : SubSystem {
  explicit Twins(const char* number) { order += number; }
};
template <int N>
struct Twin : GlobalSystem<Twin<N>, Twins> {
  Twin() : GlobalSystem<Twin<N>, Twins>(N == 3 ? "3" : "4") {}
};
using LayerDropModel = Twin<3>;
using EvaluationSystemModel = Twin<4>;
struct StateLogin : IFsmState {
  FsmStateType Type() const override { return FsmStateType::Login; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
};
struct Stranger : GlobalSystem<Stranger> {  // in no list
  Stranger() { order += "5"; }
};

TEST(Composition, StartsRegisteredSystemsInTheGamesOrder) {
  std::string log;
  // The sink captures nothing, so it reaches the local log through a static pointer.
  static std::string* to = &log;
  auto sink = SetLogSink([](std::string_view text, bool) { to->append(text); });
  GAME_SYSTEM(LayerDropModel);
  GAME_SYSTEM(CrossDaysModel);
  GAME_SYSTEM(TimeTickModel);
  GAME_STATE(StateLogin);
  GAME_SYSTEM(EvaluationSystemModel);
  GAME_SYSTEM(Stranger);
  {
    // This local struct hides the global one but has the same name, which provokes the duplicate
    // report.
    struct TimeTickModel : GlobalSystem<TimeTickModel> {};
    GAME_SYSTEM(TimeTickModel);
  }
  EXPECT_NE(log.find("TimeTickModel"), std::string::npos) << "a second system of the same name is reported";

  SubSystemManager systems;
  AddSubSystems(systems);
  SetLogSink(sink);
  // Registration was 3, 2, 1, 4, 5. The listed systems follow the list instead, and Stranger,
  // which has no place there, comes last.
  EXPECT_EQ(order, "12435");
  EXPECT_NE(log.find("CrossDaysModel"), std::string::npos);
  EXPECT_FALSE(CrossDaysModel::Instance());
  EXPECT_TRUE(LayerDropModel::Instance());
  EXPECT_NE(static_cast<void*>(LayerDropModel::Instance().get()), EvaluationSystemModel::Instance().get());
  systems.Release();

  auto fsm = New<Framework::Fsm>();
  AddStates(*fsm);
  // PreEnterAsync of StateLogin never suspends, so the state is current without a Step.
  fsm->ChangeState(FsmStateType::Login);
  EXPECT_TRUE(fsm->CurrentState());
}

}  // namespace
