#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "items/underway.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// A path with a step for each level won in a row, and with boxes on the way. Its stages get longer and longer. A lost
// level sends the player back to the last box.
class SuperWinstreakController : public GlobalSystem<SuperWinstreakController>, public LiveEvent {
 public:
  SuperWinstreakController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SUPER_WINSTREAK) {}
  bool IsOpen() const override { return LiveEvent::IsOpen() && !Record()->isCompleted; }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivitySuperWinstreak> Record() const {
    return RecordIn(SuperWinstreakRecords(), [](StorageActivitySuperWinstreak& fresh) { fresh.currentStage = 1; });
  }
  bool Joined() const { return IsOpen() && Record()->poped; }

  const SuperWinstreakStage& Stage(int32_t id) const;
  const SuperWinstreakReward& Box(int32_t id) const;
  int32_t Wins() const;  // streak on the present path; during a level, what remains if it is lost
  void SetWins(int32_t wins);
  int32_t WinsInLevel() const;  // the present streak, also while a level puts it at stake
  int32_t NextTarget() const;   // wins that the next box needs; 0: no box is left
  const SuperWinstreakReward& NextBox() const;
  bool IsClaimed(int32_t stage, int32_t box) const;

  // A move that the path has to show: the steps since the player last saw it, and the box at their end.
  struct Walk {
    int32_t stage = 1, from = 0, to = 0;
    std::vector<ItemData> prize = {};
    int32_t box = 0;      // grade of the box
    Underway gifts = {};  // keeps the prize off the counters until the box shows it
  };
  Walk TakeWalk();
  bool HasPrize();                    // also one that wasn't shown because the game was closed
  std::vector<ItemData> TakeBoxes();  // prizes that can only be shown without the path, because their event is gone
  int32_t PrizeWins() const { return prizes_.empty() ? Wins() : prizes_.front().to; }  // wins that led to the prize
  bool HasFallen() const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;
  void OnPopped();

 private:
  bool AreTablesValid() const override;
  void OnEachList() override { Joined() ? ClaimDue() : CollectPrizes(); }
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void ClaimDue();
  void CollectPrizes();
  void CollectPrizes(const SuperWinstreakStage& stage, int32_t seen);
  engine::Ref<StorageSWStageInfo> Info() const { return Record()->stageInfos.GetOrAdd(Record()->currentStage); }
  EventTable<SuperWinstreakBase> base_{*this, "base"};
  EventTable<SuperWinstreakStage> stages_{*this, "stage"};
  EventTable<SuperWinstreakReward> boxes_{*this, "reward"};
  LevelStreak streak_{*this, [this] { return HasTables() && Joined() ? &Info()->winCnt : nullptr; }};
  std::vector<Walk> prizes_;  // boxes that were granted but not shown on the path yet
  int32_t gained_ = 0;
};
