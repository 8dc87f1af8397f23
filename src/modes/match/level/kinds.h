#pragma once
#include "core/enums/match.h"

// What differs between the levels of the road and those of events.
struct LevelKind {
  bool main;  // the player's own road: it costs a life, failures count, the hat joins in
  const char *enter, *create, *start, *win, *fail;  // events
  const char* title;                                // text of the screen, with the level's number
};
const LevelKind& KindOf(TMatchPlayType type);
