#pragma once
#include "modes/match/level_lists.h"

// Where live events hang on the end of a screw level: before the window of a win, after it, and after a loss. An event
// that isn't built is a gap; each is guarded by itself.
bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open);
engine::Task<> RunScrewSteps(LevelEnd end);  // one after the other, until the last has gone
