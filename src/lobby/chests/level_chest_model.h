#pragma once
#include <array>
#include <vector>
#include "config/rows/game.h"
#include "core/enums/bi.h"
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct TMatchResultExecuteEvent;

// A chest that fills while levels are won: with their stars, or with the levels themselves. The two are alike but for
// what stands here.
struct ChestKind {
  // What a row of either table has in common.
  struct Row {
    int32_t full = 0;
    struct Group {
      const std::vector<int32_t>*ids, *counts, *percentages;
    };
    std::array<Group, 4> groups;  // the last one of cards
  };
  Row (*row)(int32_t index);
  int32_t (*opensAt)();  // a main level
  struct Record {
    int32_t total, index;
  };
  Record (*read)();
  void (*write)(const Record& record);
  BiUtil::ItemChangeReason reason;
  BiUtil::GameEventType clicked, claimed;
  GameTaskCategory task;
  CardSource cards;
  int32_t box;  // its grade: the colour that the lobby shows, too
};
extern const ChestKind kStarChest, kLevelChest;

// Fills both chests with what a won level brings, and opens them.
class LevelChestModel : public GlobalSystem<LevelChestModel>, public IInitable {
 public:
  void Init() override;

  int32_t Full(const ChestKind& chest) const { return chest.row(chest.read().index).full; }
  bool IsFull(const ChestKind& chest) const { return Full(chest) > 0 && chest.read().total >= Full(chest); }
  bool IsOpen(const ChestKind& chest) const;
  std::vector<ItemData> Claim(const ChestKind& chest);  // granted; empty: it isn't full
  // The album answers whether it is open, and remembers where the next card comes from.
  static inline bool (*takesCards)(CardSource from) = nullptr;
  int32_t TakeGained(const ChestKind& chest);  // since it was asked last

 private:
  void OnResult(const TMatchResultExecuteEvent& result);
  void Fill(const ChestKind& chest, int32_t by);
  int32_t gained_[2] = {};
};
