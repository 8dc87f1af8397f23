#pragma once
#include "core/enums/match.h"
#include "core/enums/shop.h"

// What differs between main levels, those of the festival, and special levels.
struct LevelKind {
  bool main;                           // a main level: it costs a life, failures count, and the hat takes part
  const char *start, *fail;            // names of events that are raised besides LevelMoments
  const char* title;                   // text key of the screen's title, which includes the level's number
  const char* hue;                     // colour of its windows; null: depends on the level's difficulty
  const char* word;                    // its name in the statistics of continues; null: they aren't sent
  ShopPartSource continues, boosters;  // tell the shop where the player ran out of coins
};
const LevelKind& KindOf(TMatchPlayType type);
