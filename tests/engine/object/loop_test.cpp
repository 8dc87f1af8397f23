#include "engine/object/loop.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/guard.h"
#include "engine/object/log.h"
#include "engine/object/missing_reference.h"
#include "engine/object/reserved/timer.h"
#include "engine/object/task.h"

using namespace engine;

namespace {

struct Bell : Object {
  std::vector<int> rung;
  void Ring(int times) { rung.push_back(times); }
};

TEST(Loop, TakesWorkFromManyThreadsInOrder) {
  constexpr int kThreads = 4, kEach = 2000;
  std::vector<int> seen[kThreads];
  std::atomic<int> running = kThreads;
  std::vector<std::thread> threads;
  for (int t = 0; t < kThreads; ++t)
    threads.emplace_back([&, t] {
      for (int i = 0; i < kEach; ++i) Post([&seen, t, i] { seen[t].push_back(i); });
      --running;
    });
  while (running) Step(0.001);
  for (auto& thread : threads) thread.join();
  Step(0.001);
  for (auto& list : seen) {
    ASSERT_EQ(list.size(), size_t(kEach));
    for (int i = 0; i < kEach; ++i) ASSERT_EQ(list[size_t(i)], i);
  }
}

TEST(Loop, ExceptionEndsOnlyItsOwnCall) {
  int faults = FaultCount();
  bool after = false;
  Post([] { throw std::runtime_error("broken"); });
  Post([&] { after = true; });
  Step(0.01);
  EXPECT_TRUE(after);
  EXPECT_EQ(FaultCount(), faults + 1);
}

TEST(Loop, LimitsTheFrameTimeAfterAPause) {
  double before = Time().now;
  Step(3600);
  EXPECT_LT(Time().now - before, 1);
}

int steps = 0, seenSteps = 0;
Task<> CountsSteps(int times) {
  for (int i = 0; i < times; ++i) {
    co_await PhysicsStep{};
    seenSteps = steps;
  }
}
TEST(Loop, LimitsPhysicsStepsInASlowFrame) {
  [[maybe_unused]] static const bool counts = AtStage(Stage::Physics, "test", [] { ++steps; });
  const float step = Time().fixedDelta;
  Step(step);
  steps = 0;
  auto task = CountsSteps(3);
  Step(0.3);
  EXPECT_EQ(steps, 4);
  EXPECT_EQ(seenSteps, 3);
  EXPECT_TRUE(task.Done());
  EXPECT_LT(Time().sinceFixed, step);
  Step(step);
  EXPECT_EQ(steps, 5);  // the other steps are dropped, not made up for later
}

TEST(Callback, DoesNothingOnceItsOwnerIsDestroyed) {
  auto bell = New<Bell>();
  Callback<void(int)> ring{bell.get(), &Bell::Ring};
  ring(1);
  EXPECT_EQ(bell->rung, std::vector<int>{1});
  EXPECT_EQ(ring, (Callback<void(int)>{bell.get(), &Bell::Ring}));
  Ref<Bell> seen = bell;
  bell = nullptr;
  ring(2);
  EXPECT_THROW(seen->Ring(3), MissingReference);
  Step(0.01);
}

TEST(Event, AllowsListenersToChangeWhileItIsCalled) {
  Event<int> event;
  auto first = New<Bell>(), second = New<Bell>();
  event.Add({first.get(), [&](int) {
               event.Remove({second.get(), &Bell::Ring});
               event.Add({first.get(), &Bell::Ring});
               throw std::runtime_error("broken");
             }});
  event.Add({second.get(), &Bell::Ring});
  std::string text;
  static std::string* fault;
  fault = &text;
  auto before = SetLogSink([](std::string_view t, bool) { *fault = t; });
  event(1);
  SetLogSink(before);
  EXPECT_TRUE(second->rung.empty());
  EXPECT_TRUE(first->rung.empty());
  EXPECT_EQ(event.Count(), 2u);
  EXPECT_NE(text.find("loop_test.cpp"), text.npos) << text;  // says whose lambda it was
}

TEST(Guard, ReleasesItsHoldOnceEvenAfterMoving) {
  std::vector<bool> heard;
  auto touchOff = std::make_unique<Holds>([&](bool held) { heard.push_back(held); });
  Guard popup = touchOff->Take();
  {
    Guard flight = touchOff->Take();
    popup = std::move(flight);
  }
  EXPECT_TRUE(touchOff->Any());
  popup.Release();
  popup.Release();
  EXPECT_FALSE(touchOff->Any());
  EXPECT_EQ(heard, (std::vector<bool>{true, false}));
  popup = touchOff->Take();
  touchOff = nullptr;
  popup.Release();
}

TEST(Timer, RunsOnceUnlessStopped) {
  std::atomic<int> ran = 0;
  TimerId never = StartTimer(60000, [&] { ran = 100; });
  TimerId broken = StartTimer(0, [] { throw std::runtime_error("broken"); });
  TimerId soon = StartTimer(1, [&] { ++ran; });
  EXPECT_TRUE(StopTimer(never));
  EXPECT_FALSE(StopTimer(never));
  for (int i = 0; i < 5000 && !ran; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_EQ(ran, 1);
  EXPECT_FALSE(StopTimer(soon));
  EXPECT_FALSE(StopTimer(broken));
}

}  // namespace
