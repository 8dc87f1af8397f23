#pragma once
#include "ui/view_system.h"

// While it lives the players have the lobby of both games, also when the test ends early.
struct BothGames {
  BothGames() {
    UIViewSystem::isMixGamePlayer = [] { return true; };
  }
  ~BothGames() { UIViewSystem::isMixGamePlayer = nullptr; }
};
