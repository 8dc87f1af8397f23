#pragma once
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

// Each level contains items of the event among its toys. Those that the player collects in won levels fill one chest
// after another. The contents of a chest are drawn when it is opened.
class ChestEvent : public SubSystem, public LiveEvent {
 public:
  ChestEvent(EActivityType kind, const char* word) : LiveEvent(kind), word_(word) {}
  // Stays true after the end while the player has a full chest that can still be opened.
  bool IsOpen() const override;
  bool InReward() const override;
  bool IsPreview() const override;
  int32_t UnlockLevel() const override { return base_.First().UnlockLevel; }
  int32_t PreviewLevel() const override { return base_.First().PreviewLevel; }

  int32_t Stage() const;  // the present chest of the round, from 1
  int32_t Stages() const;
  int32_t Gathered() const;  // items for this chest; may be more than it needs
  int32_t Needed() const;
  float Part() const;  // how full it is, from 0 to 1
  bool CanClaim() const { return IsFull(0); }
  std::vector<ItemData> Claim();  // grants its contents and starts the next chest; empty: it isn't full
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;  // once, after a won level
  void OnPopped() { Record().popup = true; }
  const char* Word() const { return word_; }  // for statistics
  int32_t ItemId() const { return base_.First().ItemID; }

 protected:
  struct RecordFields {
    Stored<int32_t, Save::NextFrame>&round, &stage, &collectNum;
    Stored<bool, Save::NextFrame>& popup;
  };
  virtual RecordFields Record() const = 0;
  virtual bool InRound(const CollectCoinRewards&) const { return true; }  // whether the chest is in the player's round
  virtual void Advance() = 0;                                             // moves on to the next chest
  virtual bool IsOver() const = 0;                                        // the last chest has been opened
  const std::vector<CollectCoinRewards>& Chests() const { return chests_.Rows(); }

 private:
  bool AreTablesValid() const override;
  bool IsFull(int32_t missing) const;
  int32_t Target(int32_t stages) const;  // items that this many chests of the round need together
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  const char* word_;
  LevelPieces pieces_;
  int32_t gained_ = 0;
  EventTable<CollectCoinBase> base_{*this, "base"};
  EventTable<CollectCoinRewards> chests_{*this, "rewards"};
};

// One chest after another, without rounds.
class CollectCoinController : public GlobalSystem<CollectCoinController, ChestEvent> {
 public:
  CollectCoinController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, "coin") {}

 private:
  RecordFields Record() const override;
  void Advance() override;
  bool IsOver() const override;
};
// Rounds of several chests. The count of items isn't reset between rounds, so the first chest of a later round needs
// more than all chests before it.
class CollectDiamondController : public GlobalSystem<CollectDiamondController, ChestEvent> {
 public:
  CollectDiamondController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_COLLECT_DIAMOND, "gem") {}

 private:
  RecordFields Record() const override;
  bool InRound(const CollectCoinRewards& chest) const override { return chest.Round == Record().round; }
  void Advance() override;
  bool IsOver() const override;
};
