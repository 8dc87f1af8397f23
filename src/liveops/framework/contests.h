#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Robots of contests that are played against nobody else.

// Runs each step that fell due since the last one, and answers when the last of them was due: to be stored, so that
// time while the game was closed counts as well. Times in ms; no step after `until`. An interval below 1 has none.
template <class Step>
int64_t CatchUp(int64_t last, int64_t interval, int64_t until, Step step) {
  if (interval < 1) return last;
  for (; last + interval <= until; last += interval) step(last + interval);
  return last;
}

struct RobotLook {
  std::string name;
  int32_t avatar = 0, frame = 0;  // items
};
// So many, all of different names, and none that the player could take for himself. Names: those of the event, where it
// brings some; when they don't suffice there are less robots.
std::vector<RobotLook> DrawRobots(size_t count, std::vector<std::string> names = {});
