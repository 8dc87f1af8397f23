#pragma once
#include <array>
#include <vector>
#include "config/rows/game.h"
#include "core/enums/bi.h"
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct TMatchResultExecuteEvent;

// A chest that fills as levels are won. One counts their stars, the other counts the levels. This struct holds
// everything in which the two differ.
struct ChestKind {
  // The columns that the tables of both chests share.
  struct Row {
    int32_t full = 0;
    struct Group {
      const std::vector<int32_t>*ids, *counts, *percentages;
    };
    std::array<Group, 4> groups;  // the last group contains cards
  };
  Row (*row)(int32_t index);
  int32_t (*opensAt)();  // the main level that unlocks the chest
  struct Record {
    int32_t total, index;
  };
  Record (*read)();
  void (*write)(const Record& record);
  BiUtil::ItemChangeReason reason;
  BiUtil::GameEventType clicked, claimed;
  GameTaskCategory task;
  CardSource cards;
  int32_t box;  // grade of the box in the reward window (see boxes.h)
};
extern const ChestKind kStarChest, kLevelChest;

// Fills both chests after each won level, and pays their contents.
class LevelChestModel : public GlobalSystem<LevelChestModel>, public IInitable {
 public:
  void Init() override;

  int32_t Full(const ChestKind& chest) const { return chest.row(chest.read().index).full; }
  bool IsFull(const ChestKind& chest) const { return Full(chest) > 0 && chest.read().total >= Full(chest); }
  bool IsOpen(const ChestKind& chest) const;
  std::vector<ItemData> Claim(const ChestKind& chest);  // grants and returns the contents; empty if not full
  // Set by the card album. Returns true if the album is open, and remembers where the next card comes from.
  static inline bool (*takesCards)(CardSource from) = nullptr;
  int32_t TakeGained(const ChestKind& chest);  // amount gained since the last call

 private:
  void OnResult(const TMatchResultExecuteEvent& result);
  void Fill(const ChestKind& chest, int32_t by);
  int32_t gained_[2] = {};
};
