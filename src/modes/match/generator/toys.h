#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/data/random.h"
#include "progress/match_param.h"

// Which toys a level drops, and where they lie when it is laid in layers.

struct LevelToys {
  std::vector<int32_t> targets, others;  // ids, one for each toy
};
LevelToys DrawToys(const TMatch::Layout& layout, engine::Random& chance);

// Returns the ids of all toys from the floor up. Without shuffling, all targets lie on top. `shuffle` tells how many
// toys change places.
std::vector<int32_t> StackToys(const LevelToys& toys, const TMatchLevelRandomizer::ShuffleData& shuffle,
                               engine::Random& chance);

struct PlacedToy {
  int32_t id = 0;
  engine::Vec3 at;
};
// The last toys of the stack take the first cells of the top layer. If there are more toys than cells, the layers are
// used again, from the top down.
std::vector<PlacedToy> PlaceToys(const std::vector<int32_t>& stack,
                                 const std::vector<std::vector<engine::Vec3>>& layers);

// Returns how many toys of each kind are hidden in mystery toys: a share of the targets and a share of the others, in
// total a multiple of 3.
std::vector<ItemData> HideToys(const TMatch::Layout& layout, const UnknownElement& mystery, engine::Random& chance);
