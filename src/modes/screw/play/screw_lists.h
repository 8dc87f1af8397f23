#pragma once
#include "modes/match/level_lists.h"

// Where live events hang on a level of the screw puzzle, each list in an order of its own (screw_lists.cpp). Each call
// is guarded by itself. Special levels have none.

// A tip as the level begins (During), pages of what is at stake, offers to go on with (Revive), and where the player
// stands in a race, on the windows of all ends (Standing).
bool RegisterScrewPanel(const LevelPanel& panel);  // these functions always answer true
std::vector<const LevelPanel*> FindScrewPanels(LevelMoment moment);

// What a win brings. The weekly challenge's screws wait for the lobby, which hands them over.
bool RegisterScrewGain(std::string_view event, LevelGain gain);
std::vector<TMatchRewardItemData> FindScrewGains();
int32_t ScrewsForWeeklyChallenge();

// Before the window of a win, after it, and after a loss.
bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open);
engine::Task<> RunScrewSteps(LevelEnd end);
