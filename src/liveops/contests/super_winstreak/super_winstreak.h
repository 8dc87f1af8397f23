#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "items/underway.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// A path of won levels with boxes on it, in stages that grow longer. Who loses a level falls back to the last box.
class SuperWinstreakController : public GlobalSystem<SuperWinstreakController>, public LiveEvent {
 public:
  SuperWinstreakController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SUPER_WINSTREAK) {}
  bool IsOpen() const override { return LiveEvent::IsOpen() && !Record()->isCompleted; }
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivitySuperWinstreak> Record() const {
    return RecordIn(SuperWinstreakRecords(), [](StorageActivitySuperWinstreak& fresh) { fresh.currentStage = 1; });
  }
  bool Joined() const { return IsOpen() && Record()->poped; }

  const SuperWinstreakStage& Stage(int32_t id) const;
  const SuperWinstreakReward& Box(int32_t id) const;
  int32_t Wins() const;  // in a row, on the present path
  void SetWins(int32_t wins);
  int32_t WinsInLevel() const;  // with which the level began that is played
  int32_t NextTarget() const;   // 0: there is none
  const SuperWinstreakReward& NextBox() const;
  bool IsClaimed(int32_t stage, int32_t box) const;

  // What the path has to show: steps that were booked since it was last seen, and the box at their end.
  struct Walk {
    int32_t stage = 1, from = 0, to = 0;
    std::vector<ItemData> prize = {};
    int32_t box = 0;      // its grade
    Underway gifts = {};  // until the box shows them
  };
  Walk TakeWalk();
  bool HasPrize();                    // also one that the game ended before showing
  std::vector<ItemData> TakeBoxes();  // without their path, which nobody knows while its event isn't listed
  int32_t PrizeWins() const { return prizes_.empty() ? Wins() : prizes_.front().to; }  // that led to it
  bool HasFallen() const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;
  void OnPopped();

 private:
  bool IsSound() const override;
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
  std::vector<Walk> prizes_;  // boxes that he has and that the path has yet to show
  int32_t gained_ = 0;
};
