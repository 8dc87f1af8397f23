#include "engine/object/task.h"

#include <gtest/gtest.h>

#include "engine/object/completion.h"
#include "engine/object/loop.h"

using namespace engine;

namespace {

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
};

TEST(Task, ResumesAfterItsTimeAndEndsWithItsObject) {
  auto door = New<Door>();
  door->OpenLater(0.2).Forget();
  Step(0.1);
  EXPECT_EQ(door->opened, 0);
  Step(0.11);
  EXPECT_EQ(door->opened, 1);
  door->OpenLater(0.1).Forget();
  Ref<Door> seen = door;
  door = nullptr;
  EXPECT_FALSE(seen);
  Step(0.2);
}

TEST(Task, StandsStillWhileGameTimeDoes) {
  auto door = New<Door>();
  door->OpenLater(0.1).Forget();
  SetTimeScale(0);
  for (int i = 0; i < 5; ++i) Step(0.1);
  EXPECT_EQ(door->opened, 0);
  SetTimeScale(1);
  Step(0.11);
  EXPECT_EQ(door->opened, 1);
}

TEST(Task, WaitsForAConditionAndForAnAnswer) {
  auto door = New<Door>();
  door->OpenWhen("guests").Forget();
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

TEST(Task, AnswerThatNeverComesIsEmpty) {
  auto door = New<Door>();
  Task<int> who = door->Answer();
  door->knock = {};
  Step(0.01);
  Step(0.01);
  EXPECT_TRUE(who.Done());
  EXPECT_EQ(door->opened, 1);
}

}  // namespace
