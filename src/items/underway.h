#pragma once
#include <memory>
#include <vector>
#include "core/item_data.h"
#include "core/item_types.h"

// Keeps granted items out of the counters while they still fly there or wait in a window. Counters leave the items out
// as long as a copy of this object exists. Keep it in the window, in its parameter or in the flight, so that it is
// released with them. Items that may have to wait longer belong in `Unseen`, which is saved.
class Underway {
 public:
  Underway() = default;
  explicit Underway(const std::vector<ItemData>& items);
  static int64_t Of(ResourceId id);     // amount held back; in ms for Energy_Infinity
  static int32_t OfItem(int32_t item);  // the same by item id, for event items that the account doesn't count
  static uint32_t Arrived();            // how many times held-back items have been released so far

 private:
  std::shared_ptr<const void> held_;
};

// The amount that counters show: what the player owns, without what is held back.
int64_t ShownAmount(ResourceId id);
