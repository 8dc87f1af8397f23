#pragma once
#include <functional>
#include <memory>
#include "engine/object/guard.h"

// Makes the lobby show one thing at a time. The next one waits while anything holds a copy of this. A window gets it
// with its parameter, and releases it when it closes or passes it on to the window that follows.
class LobbyTurn {
 public:
  LobbyTurn() = default;  // for windows that the player opens: nothing waits for them
  explicit LobbyTurn(std::function<void()> over) : held_(std::make_shared<engine::Guard>(std::move(over))) {}
  explicit operator bool() const { return bool(held_); }

 private:
  std::shared_ptr<engine::Guard> held_;
};
