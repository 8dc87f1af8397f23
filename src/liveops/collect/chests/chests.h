#pragma once
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

// Things lie among the toys of each level. What the player gathers in won levels fills a chest, then the next one; what
// each holds is drawn when it is opened.
class ChestEvent : public SubSystem, public LiveEvent {
 public:
  ChestEvent(EActivityType kind, const char* word) : LiveEvent(kind), word_(word) {}
  // Once its time is over it stays open for those who have a full chest.
  bool IsOpen() const override;
  bool InReward() const override;
  bool IsPreview() const override;
  int32_t OpensAt() const override { return base_.First().UnlockLevel; }
  int32_t ShowsAt() const override { return base_.First().PreviewLevel; }

  int32_t Stage() const;  // which chest of the round, from 1
  int32_t Stages() const;
  int32_t Gathered() const;  // for this chest; may be more than it needs
  int32_t Needed() const;
  float Part() const;  // of what it needs, from 0 to 1
  bool CanClaim() const { return IsFull(0); }
  std::vector<ItemData> Claim();  // granted; the next chest begins. Nothing: it isn't full
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;  // once, after a won level
  void OnPopped() { GetRecord().popup = true; }
  const char* Word() const { return word_; }  // for statistics
  int32_t ItemId() const { return base_.First().ItemID; }

 protected:
  struct Record {
    Stored<int32_t, Save::NextFrame>&round, &stage, &collectNum;
    Stored<bool, Save::NextFrame>& popup;
  };
  virtual Record GetRecord() const = 0;
  virtual bool InRound(const CollectCoinRewards&) const { return true; }  // of several rounds, the player's
  virtual void Advance() = 0;                                             // to the next chest
  virtual bool IsOver() const = 0;                                        // the last one has been opened
  const std::vector<CollectCoinRewards>& Chests() const { return chests_.Rows(); }

 private:
  bool IsSound() const override;
  bool IsFull(int32_t missing) const;
  int32_t Target(int32_t stages) const;  // of so many chests together
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  const char* word_;
  LevelPieces pieces_;
  int32_t gained_ = 0;
  EventTable<CollectCoinBase> base_{*this, "base"};
  EventTable<CollectCoinRewards> chests_{*this, "rewards"};
};

// One chest after the other.
class CollectCoinController : public GlobalSystem<CollectCoinController, ChestEvent> {
 public:
  CollectCoinController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, "coin") {}

 private:
  Record GetRecord() const override;
  void Advance() override;
  bool IsOver() const override;
};
// Rounds of several chests. What was gathered runs on: a later round's first chest needs more than all before it.
class CollectDiamondController : public GlobalSystem<CollectDiamondController, ChestEvent> {
 public:
  CollectDiamondController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_COLLECT_DIAMOND, "gem") {}

 private:
  Record GetRecord() const override;
  bool InRound(const CollectCoinRewards& chest) const override { return chest.Round == GetRecord().round; }
  void Advance() override;
  bool IsOver() const override;
};
