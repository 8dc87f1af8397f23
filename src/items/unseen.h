#pragma once
#include <string>
#include <vector>
#include "core/item_data.h"

// Things that are the player's already, though no window has shown them to him yet. The save keeps them until then:
//   Unseen{"Portraits"}.Add({id, 1});
class Unseen {
 public:
  explicit Unseen(std::string what) : what_(std::move(what)) {}
  void Add(const ItemData& item) const;
  std::vector<ItemData> Items() const;
  std::vector<ItemData> Take() const;  // for a window that opens now

 private:
  std::string what_;
};
