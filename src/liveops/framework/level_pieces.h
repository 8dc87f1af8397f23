#pragma once
#include <cstdint>
#include <string>

class LiveEvent;
struct PlayedLevel;

// An event's things among the toys of a level. What a won level brought is for the run that laid them there.
class LevelPieces {
 public:
  // At each level's start; 0: none in this one. Of those that come by themselves only the place is made ready.
  void Drop(const LiveEvent& event, int32_t itemId, int32_t count, int32_t flying = 0);
  int32_t Won(const LiveEvent& event, int32_t itemId, const PlayedLevel& level) const;
  static uint32_t Here(int32_t itemId);  // that came into the bar of the present level

 private:
  std::string run_;  // empty: none lie there, or nobody knows after a restart
};
