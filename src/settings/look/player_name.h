#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/task.h"

// Gives the player another name, under which others know him.
class PlayerNameModel : public Manager<PlayerNameModel> {
 public:
  void Rename(std::string name) { Ask(std::move(name)).Forget(); }

 private:
  engine::Task<> Ask(std::string name);
};
