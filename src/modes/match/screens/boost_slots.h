#pragma once
#include <array>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/shop.h"
#include "core/item_types.h"
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// The two boosts that a player may take into the next level. The choice stands until he changes it; nothing is spent
// here. The slots stand below a node as "Lighting" and "Clock", made of the part BoostSlot.
class BoostSlots : public engine::Object {
 public:
  explicit BoostSlots(engine::Ref<engine::Node> row, ShopPartSource shop = ShopPartSource::buyitem);
  // For whoever is stuck here, or won little yesterday: more time would help. A tap on the clock hides it.
  void HintAtClock(engine::Ref<engine::Node> hint);
  float FreeHeight() const;  // of the row, while none of them is open
  void MarkUsed();           // the level begins: what was free the first time isn't any more

 private:
  struct Slot {
    ItemType type, window;
    int32_t opens = 0;  // the level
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
