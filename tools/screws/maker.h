#pragma once
#include "game.h"

struct Made {
  ScrewPlan plan;  // has no screws if no level could be proven
  std::vector<int32_t> order;
  Numbers numbers;
};
// Makes a level: takes a figure of mirrored panels apart with real physics, and colours the screws so that this order
// wins. Of several such levels, returns the one whose ease is nearest to what is wanted.
Made MakeLevel(int32_t level);
