/*
 * Runs a whole game under a Main component and records the order of its callbacks, then checks
 * managers, typed events, subjects and coroutines in the same frame loop. Adding the component
 * creates and initializes the game at once, and Step drives the updates. Destroying the node ends
 * the game. Results are texts or counters that callbacks fill, so what is expected depends on the
 * exact number of steps.
 */
#include "core/game.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/event_dispatcher.h"
#include "core/manager.h"
#include "core/reserved/coroutine_manager.h"
#include "core/reserved/device_helper.h"
#include "core/subjects.h"
#include "engine/object/loop.h"

using namespace engine;

namespace {

std::string diary;

struct Clockwork : GlobalSystem<Clockwork>,
                   IInitable,
                   IStart,
                   IUpdatable,
                   ILateUpdatable,
                   IFixedUpdatable,
                   IOnApplicationPause {
  void Init() override { diary += "init "; }
  void Release() override { diary += "release "; }
  void Start() override { diary += "start "; }
  void Update(float) override { diary += "system "; }
  void LateUpdate(float) override { diary += "system-late "; }
  void FixedUpdate(float) override { diary += "system-fixed "; }
  void OnApplicationPause(bool paused) override { diary += paused ? "pause " : "resume "; }
};
struct Home : IFsmState {
  FsmStateType Type() const override { return FsmStateType::Decoration; }
  // Finishes without waiting, so the game is in this state as soon as OnInit returns.
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
  void Update(float) override { diary += "state "; }
  void LateUpdate(float) override { diary += "state-late "; }
};
class Played : public Framework::Game {
  void OnInit() override {
    SubSystems().AddSubSystem<Clockwork>("Gameplay");
    Fsm().RigsterState(FsmStateType::Decoration, New<Home>());
    Fsm().ChangeState(FsmStateType::Decoration);
  }
  void OnUpdate(float) override { diary += "game "; }
  void OnLateUpdate(float) override { diary += "game-late "; }
  void OnFixedUpdate(float) override { diary += "game-fixed "; }
};
class PlayedMain : public Main {
  Own<Framework::Game> createGame() override { return New<Played>(); }
};

TEST(Game, UpdatesSystemsThenTheStateThenTheGame) {
  auto told = [] { return std::exchange(diary, ""); };
  // Throws away whatever has been written before.
  told();
  EXPECT_FALSE(Main::Game());
  auto node = Node::Make("Main");
  node->Add<PlayedMain>();
  EXPECT_TRUE(Main::Game()->IsInDecoration());
  EXPECT_FALSE(Main::Game()->IsInMatch());
  EXPECT_EQ(told(), "init ");
  // At time scale 0 there is no fixed update, which leaves the other callbacks alone in the text.
  // They run even though time stands still.
  SetTimeScale(0);
  Step(0.01);
  EXPECT_EQ(told(), "start system state game system-late state-late game-late ");
  SetTimeScale(1);
  // Slightly more than one fixed interval, so that rounding can't prevent the fixed update. It
  // comes before the other updates, hence the check of the beginning alone.
  Step(Time().fixedDelta * 1.1);
  EXPECT_TRUE(told().starts_with("system-fixed game-fixed "));
  NotifyPause(true);
  NotifyPause(false);
  EXPECT_EQ(told(), "pause resume ");
  DestroyNow(node);
  EXPECT_EQ(told(), "release ");
  EXPECT_FALSE(Main::Game());
}

struct Keeper : Manager<Keeper> {
  int made = 0;
  // Adds 1 if Instance() already returns this object. A manager may thus use its own Instance()
  // during initialization without creating a second one.
  void InitImmediately() override { made += &Instance() == this; }
};
TEST(Managers, AreCreatedOnceOrTakenFromTheScene) {
  auto& first = Keeper::Instance();
  EXPECT_EQ(first.made, 1);
  EXPECT_EQ(first.node()->Name(), "Keeper (Singleton)");
  EXPECT_TRUE(first.node()->SurvivesScenes());
  DestroyNow(first.node());
  // Asked with Exists, because Instance() would create a new manager.
  EXPECT_FALSE(Keeper::Exists());
  auto own = Node::Make("Brought along")->Add<Keeper>();
  EXPECT_EQ(&Keeper::Instance(), own.get());
  // A manager found in the scene is adopted as it is, without InitImmediately.
  EXPECT_EQ(own->made, 0);
  DestroyNow(own->node());
}

struct Ear : Object {
  std::string heard;
  void OnPause(bool paused) { heard += paused ? "p" : "r"; }
  void OnStars(const BaseEvent& event) {
    // The type arguments must be the same as in the dispatch, as they are part of the event's
    // class.
    auto* stars = event.As<CommonEvent<int, std::string>>();
    heard += std::to_string(std::get<0>(stars->values)) + std::get<1>(stars->values);
  }
  void OnText(const std::string& text) { heard += text; }
};
TEST(Managers, ReportPauseAndResumeInOrder) {
  auto ear = New<Ear>();
  // An empty delegate is accepted and doesn't keep the next one from being called.
  ManagerBehaviour::Instance().AddApplicationPauseDelegate(nullptr);
  ManagerBehaviour::Instance().AddApplicationPauseDelegate({ear.get(), &Ear::OnPause});
  NotifyPause(true);
  NotifyPause(false);
  EXPECT_EQ(ear->heard, "pr");
}

TEST(Events, WithCustomNamesCarryTypedValues) {
  auto ear = New<Ear>();
  // The extra parentheses keep the macro from splitting its argument at the comma between the
  // template arguments.
  EXPECT_FALSE((CommonEvent<int, std::string>::DispatchEvent("STARS", 3, "x")));
  EventDispatcher::Instance().AddEventListener("STARS", {ear.get(), &Ear::OnStars});
  EXPECT_TRUE((CommonEvent<int, std::string>::DispatchEvent("STARS", 3, "x")));
  Step(0.01);
  EXPECT_EQ(ear->heard, "3x");
}

TEST(Subjects, ReceiveEventsOfOtherThreadsInTheNextFrame) {
  auto ear = New<Ear>();
  EventManager::Instance().Subscribe(ear.get(), &Ear::OnText);
  // The thread has ended before the check, so the empty text proves that the call waits for a
  // frame and doesn't run on the calling thread.
  std::thread([] { EventManager::TriggerInMainThread(std::string("done")); }).join();
  EXPECT_EQ(ear->heard, "");
  Step(0.01);
  EXPECT_EQ(ear->heard, "done");
}

Task<> Count(std::shared_ptr<int> count) {
  // Counts before the first wait, so a counter is 1 as soon as its coroutine has started. The
  // shared pointer keeps it alive as long as the coroutine.
  for (;; co_await NextFrame()) ++*count;
}
TEST(Coroutines, StopOneByOneOrByGroup) {
  SubSystemManager systems;
  systems.AddGroup("Framework");
  auto routines = systems.AddSubSystem<CoroutineManager>();
  auto a = std::make_shared<int>(), b = std::make_shared<int>(), c = std::make_shared<int>();
  auto first = routines->StartCoroutine(Count(a));
  routines->StartCoroutine(Count(b));
  routines->StartCoroutine(Count(c), "other");
  Step(0.01);
  routines->StopCoroutine(first);
  Step(0.01);
  routines->StopAllCoroutines("default");
  Step(0.01);
  systems.Release();
  Step(0.01);
  // All start at 1 and gain one per Step. The first is stopped after one step (2), the second with
  // its group "default" after two (3), and the third by Release after three (4). The last Step
  // changes nothing.
  EXPECT_EQ((std::vector{*a, *b, *c}), (std::vector{2, 3, 4}));
}

}  // namespace
