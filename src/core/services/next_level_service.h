#pragma once
#include "core/lobby_turn.h"
#include "core/services/service.h"

// The way to the next level, for every "play" button: the window before it opens, or the level itself. The turn of the
// popup that asks goes along. By itself: nobody has tapped, and who closes the window isn't asked again for a while.
class NextLevelService {
 public:
  virtual ~NextLevelService() = default;
  virtual bool Open(LobbyTurn /*turn*/ = {}, bool /*byItself*/ = false) { return false; }  // false: nothing opened
};
using NextLevel = Service<NextLevelService>;

// The same for the screw puzzle.
class NextScrewLevelService {
 public:
  virtual ~NextScrewLevelService() = default;
  virtual bool Open(LobbyTurn /*turn*/ = {}) { return false; }
};
using NextScrewLevel = Service<NextScrewLevelService>;
