#pragma once
#include "ui/view_system.h"

// As long as this exists, players have the lobby of both games. It also ends with a test that fails early.
struct BothGames {
  BothGames() {
    UIViewSystem::isMixGamePlayer = [] { return true; };
  }
  ~BothGames() { UIViewSystem::isMixGamePlayer = nullptr; }
};
