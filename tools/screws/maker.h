#pragma once
#include "game.h"

struct Made {
  ScrewPlan plan;  // no screws: nothing stood the proof
  std::vector<int32_t> order;
  Numbers numbers;
};
// A figure of mirrored panels, taken apart with its real bodies. Along that order its screws get their colours, so the
// order wins. Of several such boards it is the one whose ease is next to the wish.
Made MakeLevel(int32_t level);
