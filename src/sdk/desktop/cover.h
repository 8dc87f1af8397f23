#pragma once
#include <string>
#include <vector>
#include "engine/object/task.h"

// Simulates what another program would show over the game on a phone, such as an ad, a store or a sign-in. Meanwhile
// the game is paused.
struct Cover {
  std::string title, text;
  std::vector<std::string> buttons;
  float seconds = 0;  // countdown, for example until an ad counts as watched
  std::string icon = "gift";
};
struct CoverEnd {
  int32_t button = -1;
  bool waited = false;
};
// Returns one frame after the window has closed.
engine::Task<CoverEnd> ShowCover(Cover what);
