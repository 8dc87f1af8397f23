#include "engine/object/task.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/object/completion.h"
#include "engine/object/guard.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/object/reserved/task_group.h"

using namespace engine;

namespace {

std::string lastFault;

struct Door : Object {
  int opened = 0;
  Completion<int> knock;
  Task<int> Answer() {
    int who = co_await knock;
    ++opened;
    co_return who;
  }
  Task<> OpenLater(double seconds) {
    co_await Seconds{seconds};
    ++opened;
  }
  Task<> OpenWhen(const char* /*why*/) {
    co_await Until{[this] { return opened == 5; }};
    opened = 100;
  }
  Task<> OpenEachFrame() {
    while (true) {
      ++opened;
      co_await NextFrame{};
    }
  }
  Task<> OpenAsFastAsPossible() {
    while (true) {
      ++opened;
      co_await Seconds{0};
    }
  }
  Task<> OpenEachFrameFor(Ref<Door> other) {
    co_await (other ? other->OpenEachFrame() : OpenEachFrame());
    opened = -1;
  }
  Task<int> Count() { co_return opened; }
  Task<> OpenThree() {
    while (co_await Count() < 3) ++opened;
  }
  Task<> Jam(bool later) {
    if (later) co_await NextFrame{};
    throw std::runtime_error("jammed");
  }
  Task<> OpenUnlessJammed() {
    try {
      co_await Jam(true);
    } catch (const std::runtime_error&) {
      opened = -1;
    }
  }
};

TEST(Task, ResumesAfterItsTimeAndEndsWithItsObject) {
  auto door = New<Door>();
  door->OpenLater(0.2).Detach();
  Step(0.1);
  EXPECT_EQ(door->opened, 0);
  Step(0.11);
  EXPECT_EQ(door->opened, 1);
  door->OpenLater(0.1).Detach();
  Ref<Door> seen = door;
  door = nullptr;
  EXPECT_FALSE(seen);
  Step(0.2);
}

TEST(Task, WaitsWhileGameTimeIsPaused) {
  auto door = New<Door>();
  door->OpenLater(0.1).Detach();
  SetTimeScale(0);
  for (int i = 0; i < 5; ++i) Step(0.1);
  EXPECT_EQ(door->opened, 0);
  SetTimeScale(1);
  Step(0.11);
  EXPECT_EQ(door->opened, 1);
}

TEST(Task, AwaitingAFinishedTaskTakesNoFrame) {
  auto door = New<Door>();
  EXPECT_TRUE(door->OpenThree().Done());
  EXPECT_EQ(door->opened, 3);
}

TEST(Task, WaitsForConditionsAndCompletions) {
  auto door = New<Door>();
  door->OpenWhen("guests").Detach();
  Task<int> who = door->Answer();
  Step(0.01);
  EXPECT_FALSE(who.Done());
  door->knock.Set(7);
  door->knock.Set(8);
  EXPECT_TRUE(who.Done());
  door->opened = 5;
  Step(0.01);
  EXPECT_EQ(door->opened, 100);
}

TEST(Task, DroppedCompletionResumesWithADefaultValue) {
  auto door = New<Door>();
  Task<int> who = door->Answer();
  door->knock = {};
  Step(0.01);
  Step(0.01);
  EXPECT_TRUE(who.Done());
  EXPECT_EQ(door->opened, 1);
}

TEST(Task, WaitingZeroSecondsDoesNotFreezeTheFrame) {
  auto door = New<Door>();
  door->OpenAsFastAsPossible().Detach();
  Step(0.01);
  Step(0.01);
  EXPECT_EQ(door->opened, 3);
}

TEST(Task, ConditionIsNotCheckedOnceItsObjectIsDestroyed) {
  int faults = FaultCount();
  auto door = New<Door>();
  Ref<Door> seen = door;
  struct Guest : Object {
    Task<> Enter(Ref<Door> door) {
      co_await Until{[door] { return door->opened > 0; }};
    }
  };
  auto guest = New<Guest>();
  guest->Enter(seen).Detach();
  Post([&] { guest = nullptr, door = nullptr; });
  Step(0.01);
  EXPECT_EQ(FaultCount(), faults);
}

TEST(Task, PassesExceptionsToItsAwaiterOrLogsThem) {
  auto door = New<Door>();
  door->OpenUnlessJammed().Detach();
  Step(0.01);
  EXPECT_EQ(door->opened, -1);
  auto before = SetLogSink([](std::string_view text, bool fault) {
    if (fault) lastFault = text;
  });
  for (bool later : {false, true}) {
    lastFault = "";
    door->Jam(later).Detach();
    Step(0.01);
    EXPECT_NE(lastFault.find("Door::Jam"), lastFault.npos) << lastFault;
    EXPECT_TRUE(lastFault.ends_with("jammed")) << lastFault;
  }
  SetLogSink(before);
}

TEST(Task, CanBeSteppedByHand) {
  auto door = New<Door>();
  {
    Task<> opening = door->OpenEachFrame();
    EXPECT_TRUE(opening.Step());
    EXPECT_TRUE(opening.Step());
    Step(0.01);
    Step(0.01);
    EXPECT_EQ(door->opened, 3);
  }
  Step(0.01);  // its handle is gone, so frames resume it again
  EXPECT_EQ(door->opened, 4);

  Task<> last = door->OpenLater(0.1);
  EXPECT_TRUE(last.Step());
  EXPECT_EQ(door->opened, 4);
  Step(0.11);
  EXPECT_FALSE(last.Step());
}

TEST(Task, StopsOwnSubtasksButNotThoseOfOtherObjects) {
  auto a = New<Door>(), b = New<Door>();
  RunningTask own = a->OpenEachFrameFor(nullptr).Detach(), others = a->OpenEachFrameFor(b).Detach();
  Step(0.01);
  EXPECT_EQ(a->opened, 2);
  EXPECT_EQ(b->opened, 2);
  own.Stop();
  others.Stop();
  for (int frame = 0; frame < 3; ++frame) Step(0.01);
  EXPECT_EQ(a->opened, 2) << "a stopped task doesn't run again, not even in the same frame";
  EXPECT_EQ(b->opened, 5);
}

TEST(TaskGroup, StopsOneTaskOrTheWholeGroup) {
  auto a = New<Door>(), b = New<Door>(), c = New<Door>();
  RunningTask one = RunInGroup(a->OpenEachFrame());
  RunInGroup(b->OpenEachFrame());
  RunInGroup(c->OpenEachFrame(), "story");
  EXPECT_FALSE(RunInGroup(a->Count()));
  one.Stop();
  one.Stop();
  StopGroup("nobody");
  Step(0.01);
  EXPECT_FALSE(one);
  EXPECT_EQ(a->opened, 1);
  EXPECT_EQ(b->opened, 2);
  StopGroup("default");
  Step(0.01);
  EXPECT_EQ(b->opened, 2);
  EXPECT_EQ(c->opened, 3);
  one.Stop();
}

// When a part's task ends, it may still use the object that the part belongs to.
TEST(Task, EndsBeforeItsObjectsOwnerIsDestroyed) {
  struct Lamp : Object {
    std::string& log;
    explicit Lamp(std::string& log) : log(log) {}
    Task<> Shine() {
      Guard off([this] { log += "off "; });
      co_await Seconds{9};
    }
  };
  struct House : Object {
    struct Wall {
      std::string& log;
      ~Wall() { log += "down "; }
    } wall;
    Own<Lamp> lamp;
    explicit House(std::string& log) : wall{log}, lamp(New<Lamp>(log)) {}
  };
  std::string log;
  auto house = New<House>(log);
  house->lamp->Shine().Detach();
  house = nullptr;
  Step(0.01);
  EXPECT_EQ(log, "off down ");
}

// Freeing a window may resume tasks that were waiting for something in it. These may close their own object.
TEST(Task, ResumesWhenTheAwaitedWindowIsDestroyed) {
  struct Window : Object {
    Completion<bool> over;
    Guard gone{[this] { over.Set(true); }};
  };
  struct Screen : Object {
    Own<Screen>* own = nullptr;
    std::string* log = nullptr;
    Task<> Run(Ref<Window> window) {
      const bool answer = co_await window->over;
      *own = nullptr;  // it closes
      *log += answer ? "yes " : "no ";
    }
  };
  std::string log;
  auto screen = New<Screen>();
  screen->own = &screen;
  screen->log = &log;
  auto window = New<Window>();
  screen->Run(window).Detach();
  window = nullptr;
  Step(0.01);
  Step(0.01);
  EXPECT_EQ(log, "yes ");
}

}  // namespace
