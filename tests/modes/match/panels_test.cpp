#include <gtest/gtest.h>

#include "modes/match/level_lists.h"
#include "tests/play/player.h"
#include "ui/rewards/reward_slot.h"

// A new event needn't be named in the orders of level_lists.cpp. Those for leaving and for giving up are separate.
TEST(LevelPanels, IncludeEventsThatNoOrderNames) {
  static bool running = false;
  RegisterLevelPanel({"Newcomer", LevelMoment::AtStake, [] { return running; }, kViewKind<RewardSlot>});
  Player player;
  for (auto moment : {LevelMoment::AtStake, LevelMoment::Lost}) {
    running = true;
    const auto panels = FindLevelPanels(moment);
    running = false;
    ASSERT_EQ(panels.size(), 1u);
    EXPECT_EQ(panels[0]->event, "Newcomer");
  }
}
