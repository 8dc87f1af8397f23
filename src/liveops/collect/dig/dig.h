#pragma once
#include <optional>
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

// Blocks are numbered row by row, from the upper left one.
struct DigBoard {
  struct Treasure {
    const DigTreasureItem* row = nullptr;
    int32_t x = 0, y = 0;  // position of its upper left block
    bool found = false;
  };
  int32_t level = 1, size = 1;  // size: blocks per side
  float blockSize = 0;
  std::vector<bool> open;
  std::vector<Treasure> treasures;
  std::vector<int32_t> Covered(size_t treasure) const;  // the blocks that cover it
  bool Uncovered(size_t treasure) const;
};
// The result of digging up a block.
struct Dug {
  int32_t treasure = -1;  // index in DigBoard::treasures of the one that is now fully uncovered; -1: none
  int32_t level = 0;      // the level that is complete with it, whose box can be opened; 0: none
};

// Won levels bring shovels. Each opens one block of a board that hides treasures. When all are found, the player can
// open a box of rewards, and the next board begins.
class DigTreasureController : public GlobalSystem<DigTreasureController>, public LiveEvent {
 public:
  static constexpr int32_t kLevels = 5;
  DigTreasureController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_DIG_TREASURE) {}
  bool IsOpen() const override;
  bool InReward() const override;  // only if the player has taken part and something is left to do
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  int32_t PreviewLevel() const override { return base_.First().PreviewLevel; }
  bool PopsUp() const { return IsOpen() && !Record()->popUped; }  // once in a run
  void OnPopped() { Record()->popUped = true; }

  int32_t Score() const;  // shovels
  void AddScore(int32_t count, const BiUtil::ItemChangeReasonArgs& reason);
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  DigBoard Board();                       // starts the first level if none has been started
  std::optional<Dug> Dig(int32_t block);  // nullopt: no shovel is left, or the block can't be opened
  bool IsFinished() const;
  // A hand points at the first treasure until one is found. If the player digs before it appears, it never does.
  bool LeadsToFirst() { return Board().level == 1 && !Record()->showedGuide; }
  void EndLead() { Record()->showedGuide = true; }

  std::vector<ItemData> BoxItems(int32_t level) const;
  bool BoxWaits(int32_t level) const;
  bool BoxTaken(int32_t level) const;
  bool HasClaim() const;
  std::vector<ItemData> OpenBox(int32_t level);  // grants its contents; empty: it can't be opened

  bool OffersPack() const;
  int32_t PackShopId() const;

 private:
  bool AreTablesValid() const override;
  bool Fits(const DigTreasureItemPos& layout) const;
  const DigTreasureItemPos& Layout(int32_t level);
  DigBoard Lay(const DigTreasureItemPos& layout) const;
  engine::Ref<StorageActivityDigTreasure> Record() const;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  LevelPieces pieces_;
  int32_t gained_ = 0;
  EventTable<DigTreasureBase> base_{*this, "base"};
  EventTable<DigTreasureLevel> levels_{*this, "level", kLevels};
  EventTable<DigTreasureItemPos> layouts_{*this, "itempos", kLevels};
  EventTable<DigTreasureItem> items_{*this, "item"};
};
