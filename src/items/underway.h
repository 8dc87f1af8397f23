#pragma once
#include <memory>
#include <vector>
#include "core/item_data.h"
#include "core/item_types.h"

// Things that are the player's already, while they still fly to their counter or wait in a window. Counters leave them
// out as long as anybody holds a copy. It belongs to that window, to its parameter or to the flight, and goes with it:
// what has to wait longer is `Unseen`, which the save knows.
class Underway {
 public:
  Underway() = default;
  explicit Underway(const std::vector<ItemData>& items);
  static int64_t Of(ResourceId id);     // of Energy_Infinity: milliseconds
  static int32_t OfItem(int32_t item);  // things of events, which the account doesn't count
  static uint32_t Arrived();            // how often the player has seen such things arrive

 private:
  std::shared_ptr<const void> held_;
};

// What a counter of it says now.
int64_t ShownAmount(ResourceId id);
