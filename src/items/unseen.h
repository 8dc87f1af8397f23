#pragma once
#include <string>
#include <vector>
#include "core/item_data.h"

// Things that are the player's already, though no window has shown them to him yet. The save keeps them until then, and
// counters leave them out, but for endless lives, which run already:
//   Unseen{"Portraits"}.Add({id, 1});
class Unseen {
 public:
  explicit Unseen(std::string what) : what_(std::move(what)) {}
  void Add(const ItemData& item) const;
  std::vector<ItemData> Items() const;
  std::vector<ItemData> Take() const;                  // for a window that opens now
  bool Take(const std::vector<ItemData>& some) const;  // of them; false: they have been shown
  static void HoldBack();                              // at a login: what the last run of the game has left

 private:
  std::string what_;
};
