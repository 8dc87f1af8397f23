#pragma once
#include "core/lobby_turn.h"
#include "core/services/service.h"

// For every "play" button: opens the window before the next level of the triple match. `turn`: the turn of the window
// that calls this, if it has one. `byItself`: opened without a tap; if the player closes the window, it won't open by
// itself again for a while.
class NextLevelService {
 public:
  virtual ~NextLevelService() = default;
  virtual bool Open(LobbyTurn /*turn*/ = {}, bool /*byItself*/ = false) { return false; }  // false: nothing opened
};
using NextLevel = Service<NextLevelService>;

// For the screw puzzle: starts the next level or, if the player has no lives, offers some.
class NextScrewLevelService {
 public:
  virtual ~NextScrewLevelService() = default;
  virtual bool Open(LobbyTurn /*turn*/ = {}) { return false; }
};
using NextScrewLevel = Service<NextScrewLevelService>;
