#pragma once
#include <cstdint>
#include <string>
#include <vector>

// For events in which robots take part.

// Runs every step that has fallen due since `last`, and returns the time of the latest one. Store it, so that time
// while the game was closed counts as well. Times in ms; no step runs after `until`, and none at all if the interval is
// below 1.
template <class Step>
int64_t CatchUp(int64_t last, int64_t interval, int64_t until, Step step) {
  if (interval < 1) return last;
  for (; last + interval <= until; last += interval) step(last + interval);
  return last;
}

struct RobotLook {
  std::string name;
  int32_t avatar = 0, frame = 0;  // item ids
};
// Draws robots with different names. None has the player's name, avatar or frame. `names` are those that the event
// brings; empty: uses the game's own. If there aren't enough names, there are fewer robots.
std::vector<RobotLook> DrawRobots(size_t count, std::vector<std::string> names = {});
