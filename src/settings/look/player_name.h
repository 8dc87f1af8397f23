#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/task.h"

// Changes the player's name once the server has accepted it. The window may be closed by then.
class PlayerNameModel : public Manager<PlayerNameModel> {
 public:
  void Rename(std::string name) { Ask(std::move(name)).Detach(); }

 private:
  engine::Task<> Ask(std::string name);
};
