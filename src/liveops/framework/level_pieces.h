#pragma once
#include <cstdint>
#include <string>

class LiveEvent;
struct PlayedLevel;

// Places an event's items among the toys of a level. What the player collects there counts only for the run that placed
// them.
class LevelPieces {
 public:
  // Call this at the start of every level; count 0: none in this one. `flying` of them aren't placed, because they fly
  // in by themselves. Only their counter is prepared.
  void Drop(const LiveEvent& event, int32_t itemId, int32_t count, int32_t flying = 0);
  int32_t Won(const LiveEvent& event, int32_t itemId, const PlayedLevel& level) const;
  static uint32_t CollectedSoFar(int32_t itemId);  // in the present level

 private:
  std::string run_;  // the run that placed them; empty: none, or unknown after a restart
};
