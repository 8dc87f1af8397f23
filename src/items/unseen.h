#pragma once
#include <string>
#include <vector>
#include "core/item_data.h"

// A saved list of granted items that no window has shown to the player yet. Counters leave these items out until then;
// unlimited lives only until the game is started again, because their time is already running:
//   Unseen{"Portraits"}.Add({id, 1});
class Unseen {
 public:
  explicit Unseen(std::string what) : what_(std::move(what)) {}
  void Add(const ItemData& item) const;
  std::vector<ItemData> Items() const;
  std::vector<ItemData> Take() const;                  // removes and returns all, for a window that opens now
  bool Take(const std::vector<ItemData>& some) const;  // removes these; false if some had been shown already
  static void UpdateCounters();                        // makes the counters leave out what is listed now

 private:
  std::string what_;
};
