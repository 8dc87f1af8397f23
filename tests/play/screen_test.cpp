#include <gtest/gtest.h>

#include "engine/ui/button.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct Counter : Object {
  int count = 0;
  void Add() { ++count; }
};

TEST(Screens, ButtonCanBeTappedThroughItsText) {
  Player player;
  auto screen = player.Open("Prefabs/UI/Sample/Reward");
  auto counter = New<Counter>();
  screen->FindDeep("Claim")->Get<Button>()->Clicked.Add({counter.get(), &Counter::Add});
  player.Picture("reward");
  player.Tap("Claim");
  player.Tap("Root/Buttons/Claim");
  EXPECT_EQ(counter->count, 2);
  EXPECT_EQ(player.Text("Root/Title"), "Treasure found!");
}

}  // namespace
