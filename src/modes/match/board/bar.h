#pragma once
#include <vector>
#include "modes/match/board/toy.h"

// The toys that count as lying in the bar, from left to right and without gaps. That includes toys that are still
// flying there, but neither three of a kind that are about to meet nor toys that carry an item. So no animation can get
// in the way of a valid tap.
class Bar {
 public:
  explicit Bar(size_t slots = 7) : slots_(slots) {}
  void SetSlots(size_t slots) { slots_ = slots; }
  size_t Slots() const { return slots_; }
  const std::vector<engine::Ref<Toy>>& Toys() const { return toys_; }
  bool HasRoom(size_t count = 1) const { return toys_.size() + count <= slots_; }
  bool Full() const { return !HasRoom(); }
  size_t CountOf(int32_t id) const;
  size_t Matched() const { return matched_; }  // toys that have left it in threes

  struct Taken {
    engine::Ref<Toy> behind;                // its neighbour on the left; null: it stands at the end
    std::vector<engine::Ref<Toy>> matched;  // three of a kind, from left to right
  };
  Taken Take(engine::Ref<Toy> toy);  // puts it behind the last of its kind, else at the end; check HasRoom first
  void Remove(engine::Ref<Toy> toy);

 private:
  std::vector<engine::Ref<Toy>> toys_;
  size_t slots_, matched_ = 0;
};
