#pragma once
#include <array>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/shop.h"
#include "core/item_types.h"
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// The two boosters that a player can take into the next level. The choice stays until the player changes it; nothing is
// spent here. The slots are the nodes "Lighting" and "Clock" below `row`, made from the part BoostSlot.
class BoostSlots : public engine::Object {
 public:
  explicit BoostSlots(engine::Ref<engine::Node> row, ShopPartSource shop = ShopPartSource::buyitem);
  // Shows a hint to players who are stuck in this level or won little yesterday, because more time would help them. A
  // tap on the clock hides it.
  void HintAtClock(engine::Ref<engine::Node> hint);
  float FreeHeight() const;  // height that the row doesn't need while both slots are locked
  void MarkUsed();           // called when the level begins: the first, free use is over

 private:
  struct Slot {
    ItemType type, window;
    int32_t opens = 0;  // the level that unlocks it
    RowRef<Game::Item> item;
    engine::Ref<engine::Node> node;
    bool IsOpen() const;
  };
  void Refresh();
  void Tick();
  void OnTap(size_t place);
  std::array<Slot, 2> slots_;
  ShopPartSource shop_;
};
