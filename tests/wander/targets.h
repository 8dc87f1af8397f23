#pragma once
#include <string>
#include <vector>

#include "tests/play/player.h"

// What a finger could tap now.
struct Target {
  engine::Ref<engine::Node> node;
  std::string name;  // the same on each visit
  engine::Vec2 at;
};
std::vector<Target> TargetsOf(const Player& player);
