#pragma once
#include "game.h"

struct Made {
  ScrewPlan plan;  // has no screws if no level could be proven
  std::vector<int32_t> order;
  Numbers numbers;
};
// Makes a level: takes a figure of mirrored panels apart with their real physics, and gives the screws their colours
// along that order, so that it wins. Of several such levels, returns the one whose ease is nearest to what is wanted.
Made MakeLevel(int32_t level);
