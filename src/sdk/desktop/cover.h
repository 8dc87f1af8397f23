#pragma once
#include <string>
#include <vector>
#include "engine/object/task.h"

// What another program would show over the game on a phone: an advertisement, a store, a sign-in. The game stands still
// meanwhile and hears of a pause.
struct Cover {
  std::string title, text;
  std::vector<std::string> buttons;
  float seconds = 0;  // until what it is about has happened; counted down
  std::string icon = "gift";
};
struct CoverEnd {
  int32_t button = -1;
  bool waited = false;
};
// Answers a frame after the window has gone.
engine::Task<CoverEnd> ShowCover(Cover what);
