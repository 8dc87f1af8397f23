#pragma once
#include "modes/match/level_lists.h"

// How live events take part in a level of the screw puzzle. Each list has an order of its own (screw_lists.cpp). An
// exception in one of these functions doesn't affect the others. Special levels have no such lists.

// Panels are a tip when the level begins (During), pages about what is at stake (AtStake), offers that also continue
// the level (Revive), and the player's place in a race, in all windows that end a level (Standing).
bool RegisterScrewPanel(const LevelPanel& panel);  // all Register functions return true
std::vector<const LevelPanel*> FindScrewPanels(LevelMoment moment);

// What a win brings. The weekly challenge counts its screws with the win or, if it can't do so yet, in the lobby.
bool RegisterScrewGain(std::string_view event, LevelGain gain);
std::vector<TMatchRewardItemData> FindScrewGains();
int32_t ScrewsForWeeklyChallenge();

// Steps before the window of a win, after it, and after a loss.
bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open);
engine::Task<> RunScrewSteps(LevelEnd end);
