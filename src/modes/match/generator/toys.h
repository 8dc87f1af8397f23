#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/data/random.h"
#include "progress/match_param.h"

// Which toys a level drops, and where they lie when it is laid in layers.

struct LevelToys {
  std::vector<int32_t> targets, others;  // by id, as often as there are
};
LevelToys DrawToys(const TMatch::Layout& layout, engine::Random& chance);

// From the floor up: without any shuffling all targets lie on top. So many of them change places with others.
std::vector<int32_t> StackToys(const LevelToys& toys, const TMatchLevelRandomizer::ShuffleData& shuffle,
                               engine::Random& chance);

struct PlacedToy {
  int32_t id = 0;
  engine::Vec3 at;
};
// The last of the stack take the first cells of the top layer. With more toys than cells the layers are used again,
// from the top down.
std::vector<PlacedToy> PlaceToys(const std::vector<int32_t>& stack,
                                 const std::vector<std::vector<engine::Vec3>>& layers);

// How many of each kind are hidden in mystery toys, a share of the targets and one of the rest; in all a multiple of 3.
std::vector<ItemData> HideToys(const TMatch::Layout& layout, const UnknownElement& mystery, engine::Random& chance);
