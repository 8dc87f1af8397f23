/*
 * Drives subsystems, the state machine, events, subjects and timers by hand: a test makes
 * requests, calls Step to let frames pass, and compares a text that the callbacks wrote. The
 * expected strings therefore fix both what runs and in which order. Several tests share the diary
 * and clear it before the part they check. The log sink, time scale, transition screen and home
 * world are global settings, so a test that changes one puts it back before it ends.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/event_dispatcher.h"
#include "core/events/reserved.h"  // compiled nowhere else
#include "core/game.h"
#include "core/services/plugin_service.h"
#include "core/subjects.h"
#include "core/text/enum_name.h"
#include "core/time/timers.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

using namespace engine;

namespace {

std::string diary;

struct First : GlobalSystem<First>, IInitable, IUpdatable, IOnApplicationPause {
  // Writes "a" if Instance() is still empty during Init, and "!" if the system was already
  // published.
  void Init() override { diary += Instance() ? "!" : "a"; }
  void Release() override { diary += "A"; }
  void Update(float) override {
    diary += "1";
    throw std::runtime_error("broken");
  }
  void OnApplicationPause(bool p) override { diary += p ? "p" : "r"; }
  // The delay yields false when the system was released in the meantime, so code after it can tell
  // whether its owner is still usable.
  Task<> Wait(int ms) { diary += (co_await DelayCareDestory(ms)) ? "alive" : "gone"; }
};
struct Second : GlobalSystem<Second>, IStart, IUpdatable {
  void Start() override { diary += "s"; }
  void Update(float) override { diary += "2"; }
};

TEST(SubSystems, ExceptionInOneDoesNotStopTheNext) {
  diary.clear();
  auto sink = SetLogSink([](std::string_view, bool) {});
  SubSystemManager all;
  // Without any group there is nowhere to put the system. It isn't initialized either: the diary
  // later holds a single "a".
  EXPECT_FALSE(all.AddSubSystem<First>());
  EXPECT_TRUE(all.AddGroup("Framework"));
  EXPECT_FALSE(all.AddGroup("Framework"));
  all.AddSubSystem<First>();
  // A named group needn't be added beforehand.
  auto second = all.AddSubSystem<Second>("Gameplay");
  EXPECT_EQ(Second::Instance(), second);
  all.Start();
  all.Update(0.1f);
  all.OnApplicationPause(true);
  // Starts a 50 ms wait that outlasts the Release below. The 0.1 s step then resumes it, and it
  // must report "gone".
  First::Instance()->Wait(50).Detach();
  all.Release();
  // First writes "1" and throws, yet Second still writes "2". The other letters are Init, Start,
  // pause and Release.
  EXPECT_EQ(diary, "as12pA");
  EXPECT_TRUE(Second::Instance()->destory);
  Step(0.1);
  EXPECT_EQ(diary, "as12pAgone");
  SetLogSink(sink);
}

Own<SubSystemManager> level;
// Releases the manager from inside that manager's own Update. Its Release then calls the manager's
// Release again, because level is cleared only afterwards. Neither may release this system twice
// or touch freed memory.
struct Winner : GlobalSystem<Winner>, IInitable, IStart, IUpdatable {
  void Release() override {
    diary += "R";
    if (level) level->Release();
  }
  void Start() override { diary += "S"; }
  void Update(float) override {
    diary += "w";
    level->Release();
    level = nullptr;
  }
};
TEST(SubSystems, CanBeReleasedDuringAnUpdate) {
  diary.clear();
  level = New<SubSystemManager>();
  level->AddSubSystem<Winner>("Gameplay");
  level->AddSubSystem<Second>();
  // level becomes null during the update, so the test keeps a plain pointer for its calls.
  auto* left = level.get();
  left->Start();
  left->Update(0.1f);
  // The "R" appears once despite the nested Release, and there is no "2": systems after the
  // released one aren't updated any more.
  EXPECT_EQ(diary, "SswR");
  Step(0.1);
}

// Logs each phase with the number of a state: "in" and "done" carry its own, "out" that of the
// state to which the game is changing. Preparation takes one frame, which leaves time for another
// request.
struct Room : IFsmState {
  FsmStateType type;
  explicit Room(FsmStateType t) : type(t) {}
  FsmStateType Type() const override { return type; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override {
    co_await NextFrame{};
    diary += "in" + std::to_string(int(type)) + ";";
    co_return true;
  }
  void EnterFinish() override { diary += "done" + std::to_string(int(type)) + ";"; }
  void Exit(FsmStateType to) override { diary += "out" + std::to_string(int(to)) + ";"; }
};
struct Curtain : Framework::TransitionScreen, Object {
  bool torn = false;
  Task<> Show(FsmStateType) override {
    // Thrown before anything is written, so a failed Show leaves no "cover" in the diary.
    if (torn) throw std::runtime_error("no picture");
    diary += "cover;";
    co_await NextFrame{};
  }
  Task<> Hide() override {
    diary += "uncover;";
    co_return;
  }
};

TEST(Fsm, ShowsATransitionScreenBetweenHomeAndLevels) {
  diary.clear();
  auto curtain = New<Curtain>();
  Framework::Fsm::SetTransition(curtain.get());
  auto fsm = New<Framework::Fsm>();
  for (auto t : {FsmStateType::Login, FsmStateType::Decoration, FsmStateType::TripleMatch})
    fsm->RigsterState(t, New<Room>(t));
  // No state is registered for PVP, so this request has no effect and the next one works as the
  // first.
  fsm->ChangeState(FsmStateType::PVP);
  fsm->ChangeState(FsmStateType::Decoration);
  for (int i = 0; i < 3; ++i) Step(0.01);
  EXPECT_EQ(diary, "in4;done4;");
  diary.clear();
  // Asking for the current state changes nothing. The diary shows one change, to TripleMatch.
  fsm->ChangeState(FsmStateType::Decoration);
  fsm->ChangeState(FsmStateType::TripleMatch);
  // The old state stays current until the screen covers it.
  EXPECT_EQ(fsm->CurrentState()->Type(), FsmStateType::Decoration);
  for (int i = 0; i < 4; ++i) Step(0.01);
  // The old state exits behind the cover, the new one is prepared, and EnterFinish waits until the
  // screen is hidden.
  EXPECT_EQ(diary, "cover;out7;in7;uncover;done7;");
  EXPECT_EQ(fsm->PreviousState()->Type(), FsmStateType::Decoration);
  // The setting is static and outlives the local curtain, so it has to be cleared.
  Framework::Fsm::SetTransition(nullptr);
}

// The player taps twice to start a level. Later, another device logs the player out while the game is changing to the
// home world: only the login may be entered.
TEST(Fsm, LastRequestedStateWinsDuringATransition) {
  auto curtain = New<Curtain>();
  Framework::Fsm::SetTransition(curtain.get());
  auto fsm = New<Framework::Fsm>();
  for (auto t : {FsmStateType::Login, FsmStateType::Decoration, FsmStateType::TripleMatch})
    fsm->RigsterState(t, New<Room>(t));
  fsm->ChangeState(FsmStateType::Decoration);
  for (int i = 0; i < 3; ++i) Step(0.01);
  // Lets five frames pass, enough for a whole transition, then returns the diary and empties it
  // for the next case.
  auto told = [&] {
    for (int i = 0; i < 5; ++i) Step(0.01);
    return std::exchange(diary, "");
  };
  diary.clear();
  fsm->ChangeState(FsmStateType::TripleMatch);
  // The repeated request joins the running transition: one "in7", not two.
  fsm->ChangeState(FsmStateType::TripleMatch);
  EXPECT_EQ(told(), "cover;out7;in7;uncover;done7;");
  fsm->ChangeState(FsmStateType::Decoration);
  // Decoration was requested first but hasn't been entered when Login replaces it, so no "in4"
  // appears. The cover already raised for that change serves the new one.
  fsm->ChangeState(FsmStateType::Login, nullptr, true);
  EXPECT_EQ(told(), "cover;out2;in2;uncover;done2;");
  // A state that is still being prepared is left immediately.
  fsm->ChangeState(FsmStateType::Decoration);
  // This way there is no cover, so Decoration became current at once and is left with "out2". Its
  // preparation still runs to the end and writes "in4", but "done4" is missing because it is no
  // longer the current state.
  fsm->ChangeState(FsmStateType::Login);
  EXPECT_EQ(told(), "out4;out2;in4;in2;done2;");
  Framework::Fsm::SetTransition(nullptr);
}

struct Trap : Room {
  using Room::Room;
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override {
    co_await NextFrame{};
    throw std::runtime_error("broken");
  }
};
struct Tuner : PluginService {
  // Makes this object the PluginService that the state machine calls.
  Service<PluginService> service{this};
  uint64_t BeginLoading(int32_t state, int32_t world) override {
    diary += "begin" + std::to_string(state) + "." + std::to_string(world) + ";";
    // An arbitrary handle. EndLoading must get the same one, hence "end7" in the expected texts.
    return 7;
  }
  void EndLoading(uint64_t handle) override { diary += "end" + std::to_string(handle) + ";"; }
};

TEST(Fsm, HidesTheTransitionScreenEvenIfAStateFails) {
  auto sink = SetLogSink([](std::string_view, bool) {});
  auto curtain = New<Curtain>();
  Tuner tuner;
  Framework::Fsm::SetTransition(curtain.get());
  Framework::Fsm::homeWorldId = [] { return 2; };
  auto fsm = New<Framework::Fsm>();
  fsm->RigsterState(FsmStateType::Decoration, New<Room>(FsmStateType::Decoration));
  fsm->RigsterState(FsmStateType::TripleMatch, New<Trap>(FsmStateType::TripleMatch));
  diary.clear();
  fsm->ChangeState(FsmStateType::Decoration);
  for (int i = 0; i < 3; ++i) Step(0.01);
  // Loading is reported around the whole change: it begins before the state is prepared and ends
  // after EnterFinish. The 2 comes from homeWorldId, and the 3 is the service's own number for
  // this state, whose FsmStateType is 4.
  EXPECT_EQ(diary, "begin3.2;in4;done4;end7;");
  diary.clear();
  fsm->ChangeState(FsmStateType::TripleMatch, nullptr, false, {fsm.get(), [] { diary += "told;"; }});
  for (int i = 0; i < 5; ++i) Step(0.01);
  // Preparation threw, so "in7" is missing. The callback and the uncovering still happen, and the
  // failed state is finished like any other; otherwise the player would stay behind the cover. No
  // loading is reported for this state.
  EXPECT_EQ(diary, "cover;out7;told;uncover;done7;");
  diary.clear();
  curtain->torn = true;
  fsm->ChangeState(FsmStateType::Decoration);
  for (int i = 0; i < 3; ++i) Step(0.01);
  // Show threw, so there is no "cover", but the change goes on and Hide is still called.
  EXPECT_EQ(diary, "begin3.2;out4;in4;uncover;done4;end7;");
  Framework::Fsm::SetTransition(nullptr);
  Framework::Fsm::homeWorldId = nullptr;
  SetLogSink(sink);
}

struct Energy : GameEvent<"ENERGY"> {
  int now = 0;
};
struct Listener : Object {
  std::string heard;
  void OnBare(const BaseEvent& e) { heard += e.type + std::to_string(e.Data<int>(0)); }
  void OnEnergy(const Energy& e) { heard += "e" + std::to_string(e.now); }
  void OnNothing() { heard += "n"; }
  // Dispatches during a delivery, which tests that the queue may grow while it is being emptied.
  void OnMore(const BaseEvent&) {
    heard += "m";
    EventDispatcher::Instance().DispatchEvent("A", 9);
  }
};

TEST(Events, ReachListenersAddedBeforeTheDispatch) {
  auto& bus = EventDispatcher::Instance();
  auto l = New<Listener>();
  EXPECT_FALSE(bus.DispatchEvent("A", 1));
  bus.AddEventListener("A", {l.get(), &Listener::OnBare});
  // A second identical registration counts: the listener is called twice for each "A".
  bus.AddEventListener("A", {l.get(), &Listener::OnBare});
  bus.Listen(l.get(), &Listener::OnEnergy);
  bus.AddEventListener("B", {l.get(), &Listener::OnMore});
  EXPECT_TRUE(bus.DispatchEvent("B"));
  EXPECT_TRUE(bus.DispatchEvent("A", 1));
  Energy energy;
  energy.now = 5;
  // Dispatching is allowed on another thread, and the event is copied: now becomes 6 below, yet
  // "e5" is delivered.
  std::thread([&] { EXPECT_TRUE(EventDispatcher::Instance().DispatchEvent(energy)); }).join();
  EXPECT_EQ(l->heard, "");
  energy.now = 6;
  EXPECT_TRUE(bus.DispatchEventImmediately(energy));
  Step(0.01);
  // "e6" was delivered immediately, ahead of the queue. Then come B, the A with 1 (twice), and the
  // Energy with 5. The A with 9 that OnMore queued goes to the end but is still delivered in this
  // Step.
  EXPECT_EQ(l->heard, "e6mA1A1e5A9A9");
  l->heard.clear();
  // Removes one of the two registrations, so the last "A" is heard once.
  bus.RemoveEventListener("A", {l.get(), &Listener::OnBare});
  bus.Unlisten(l.get(), &Listener::OnEnergy);
  EXPECT_FALSE(bus.DispatchEvent(energy));
  bus.DispatchEvent("A", 2);
  Step(0.01);
  EXPECT_EQ(l->heard, "A2");
}

TEST(Events, OfAnUnexpectedClassAreLoggedAndSkipped) {
  auto& bus = EventDispatcher::Instance();
  auto l = New<Listener>();
  bus.Listen(l.get(), &Listener::OnEnergy);
  bus.AddEventListener("ENERGY", l.get(), &Listener::OnNothing);
  static std::string log;
  log.clear();
  auto sink = SetLogSink([](std::string_view text, bool) { log += text; });
  int faults = FaultCount();
  // A plain event with the name of Energy. OnEnergy can't take it, so it is skipped with one
  // fault, while OnNothing needs no data and still runs: "n", then "e4n" for the real Energy.
  bus.DispatchEvent("ENERGY", 3);
  bus.DispatchEvent(Energy{.now = 4});
  Step(0.01);
  SetLogSink(sink);
  EXPECT_EQ(l->heard, "ne4n");
  EXPECT_EQ(FaultCount(), faults + 1);
  EXPECT_TRUE(log.starts_with("Listener on ENERGY: ")) << log;
  bus.RemoveEventListener("ENERGY", l.get(), &Listener::OnNothing);
  bus.Unlisten(l.get(), &Listener::OnEnergy);
  EXPECT_FALSE(bus.DispatchEvent(Energy{}));
}

struct Echo : Object {
  int heard = 0;
  // Every delivery queues the next, so a Step that emptied the queue completely would never
  // return.
  void Again() {
    ++heard;
    EventDispatcher::Instance().DispatchEvent("ECHO");
  }
};
TEST(Events, ThatDispatchThemselvesDontFreezeTheGame) {
  auto echo = New<Echo>();
  EventDispatcher::Instance().AddEventListener("ECHO", echo.get(), &Echo::Again);
  EventDispatcher::Instance().DispatchEvent("ECHO");
  auto sink = SetLogSink([](std::string_view, bool) {});
  Step(0.01);
  const int first = echo->heard;
  Step(0.01);
  SetLogSink(sink);
  // The events left over by the first Step continue in the next one.
  EXPECT_GT(echo->heard, first);
}

TEST(Events, ConvertValuesToTheTypesThatListenersRead) {
  enum class Page : int8_t { Shop = 3 };
  const BaseEvent event("Opened", Page::Shop, size_t(7), "title", std::vector{1, 2});
  // Numbers and enums convert into each other: the int8_t-based Shop reads as 3, and a size_t as
  // int32_t.
  EXPECT_EQ(event.Data<int32_t>(0), 3);
  EXPECT_EQ(event.Data<Page>(0), Page::Shop);
  EXPECT_EQ(event.Data<int32_t>(1), 7);
  EXPECT_EQ(event.Data<std::string>(2), "title");
  EXPECT_EQ(event.Data<std::vector<int>>(3).size(), 2u);
  int faults = FaultCount();
  // There are four values, so index 4 is past the end. That gives a default without a fault,
  // whereas the mismatched type further down gives a default and counts one.
  EXPECT_EQ(event.Data<int32_t>(4), 0);
  EXPECT_EQ(FaultCount(), faults);
  auto sink = SetLogSink([](std::string_view, bool) {});
  EXPECT_EQ(event.Data<std::string>(0), "");
  SetLogSink(sink);
  EXPECT_EQ(FaultCount(), faults + 1);
}

struct Saved {
  int version = 0;
};
struct Hearer : Object {
  SubjectAggregation& all;
  std::string heard;
  explicit Hearer(SubjectAggregation& a) : all(a) {}
  void Once(const Saved& saved) {
    heard += "o" + std::to_string(saved.version);
    // Unsubscribes while Trigger is going through the subscribers. The ones after it must still be
    // called.
    all.Unsubscribe(this, &Hearer::Once);
  }
  void Always(const Saved& saved) {
    heard += "a" + std::to_string(saved.version);
    if (saved.version == 1) throw std::runtime_error("broken");
  }
  void Last(const Saved&) { heard += "l"; }
};

TEST(Subjects, NotifySubscribersInOrderEvenIfOneThrows) {
  SubjectAggregation all;
  auto h = New<Hearer>(all);
  all.Trigger(Saved{0});
  all.Subscribe(h.get(), &Hearer::Once);
  all.Subscribe(h.get(), &Hearer::Always);
  // Unlike with the event bus, a repeated subscription has no effect: "a1" and "a2" each appear
  // once.
  all.Subscribe(h.get(), &Hearer::Always);
  all.Subscribe(h.get(), &Hearer::Last);
  auto sink = SetLogSink([](std::string_view, bool) {});
  all.Trigger(Saved{1});
  SetLogSink(sink);
  all.Trigger(Saved{2});
  EXPECT_EQ(h->heard, "o1a1la2l");
}

struct Clocked : Object {
  std::string ran;
};

TEST(Timers, DebounceRunsOnlyTheLastCallOfABurst) {
  auto c = New<Clocked>();
  auto& delays = DelayActionManager::Instance();
  auto debounce = [&](const char* what, int ms) {
    // The text pointer is copied because the parameter is gone when a delayed action runs. The
    // rest is captured by reference and lives until the test ends.
    delays.DebounceInMainThread("key", ms, [&, what] { c->ran += what; });
  };
  debounce("now", 0);
  EXPECT_EQ(c->ran, "now");
  std::thread([&] { debounce("a", 500); }).join();
  Step(0.1);
  // Replaces "a" under the same key and restarts the delay at 0.1 s. Four steps later 0.4 s of the
  // 0.5 s have passed, so nothing has run yet.
  debounce("b", 500);
  for (int i = 0; i < 4; ++i) Step(0.1);
  EXPECT_EQ(c->ran, "now");
  SetTimeScale(0);
  // The delay counts scaled time: 0.9 s at scale 0 don't bring it closer.
  for (int i = 0; i < 9; ++i) Step(0.1);
  EXPECT_EQ(c->ran, "now");
  SetTimeScale(1);
  for (int i = 0; i < 3; ++i) Step(0.1);
  EXPECT_EQ(c->ran, "nowb");
}

TEST(Timers, DebouncedActionCanReuseItsKeyOrThrow) {
  auto c = New<Clocked>();
  auto& delays = DelayActionManager::Instance();
  delays.DebounceInMainThread("first", 10, [&] {
    c->ran += "1";
    // The action asks for its own key while it runs. The new request must survive the removal of
    // the old one. The condition keeps it to a single repeat.
    if (c->ran == "1") delays.DebounceInMainThread("first", 10, [&] { c->ran += "again"; });
  });
  delays.DebounceInMainThread("second", 10, [&] {
    c->ran += "2";
    throw std::runtime_error("broken");
  });
  auto sink = SetLogSink([](std::string_view, bool) {});
  for (int i = 0; i < 9; ++i) Step(0.1);
  SetLogSink(sink);
  EXPECT_EQ(c->ran, "12again");
}

TEST(Timers, FrozenKeyIgnoresFurtherCalls) {
  int ran = 0;
  // The first call freezes the key for 2 s. The one at 1.5 s is ignored and doesn't prolong the
  // freeze, or the one at 2.4 s would be ignored as well.
  auto ask = [&] { SingleActionManager::Instance().ExecuteOnceInFreezeTime("key", 2000, [&] { ++ran; }); };
  ask(), ask();
  for (int i = 0; i < 15; ++i) Step(0.1);
  ask();
  EXPECT_EQ(ran, 1);
  for (int i = 0; i < 9; ++i) Step(0.1);
  ask();
  EXPECT_EQ(ran, 2);
}

enum class Source { chip, star = 5 };
// Checked at compile time. Both the gap at 2 and the far value 200 give an empty name.
static_assert(EnumName(Source::star) == "star" && EnumName(Source(2)).empty() && EnumName(Source(200)).empty());

}  // namespace
