#pragma once
#include <functional>
#include <memory>
#include "engine/object/guard.h"

// The turn of whatever the lobby shows of itself: one thing at a time. The next one waits while anybody holds a copy. A
// window gets it with its parameter and lets go of it with itself, or hands it on to the window that follows.
class LobbyTurn {
 public:
  LobbyTurn() = default;  // the player opened it himself: nothing waits
  explicit LobbyTurn(std::function<void()> over) : held_(std::make_shared<engine::Guard>(std::move(over))) {}
  explicit operator bool() const { return bool(held_); }

 private:
  std::shared_ptr<engine::Guard> held_;
};
