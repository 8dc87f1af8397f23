#pragma once
#include "core/enums/match.h"
#include "core/enums/shop.h"

// What differs between the levels of the road and those of events.
struct LevelKind {
  bool main;                           // the player's own road: it costs a life, failures count, the hat joins in
  const char *start, *fail;            // events, beside those of LevelMoments
  const char* title;                   // text of the screen, with the level's number
  const char* hue;                     // of its windows; none: as hard as the level is
  const char* word;                    // in the statistics of continues; none: they aren't told
  ShopPartSource continues, boosters;  // where the player ran out of coins
};
const LevelKind& KindOf(TMatchPlayType type);
