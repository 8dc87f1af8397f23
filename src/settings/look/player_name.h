#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/task.h"

// Gives the player another name, once the server has taken it. His window has gone by then.
class PlayerNameModel : public Manager<PlayerNameModel> {
 public:
  void Rename(std::string name) { Ask(std::move(name)).Forget(); }

 private:
  engine::Task<> Ask(std::string name);
};
