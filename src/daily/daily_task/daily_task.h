#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>
#include "config/feature_config_managers.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "daily/tasks/game_task.h"

// Daily tasks, which the player completes just by playing. Slot 1 holds the honour task, which has a duration of its
// own. The slots from 2 on hold the day's chain, whose tasks count one after the other. The points of all tasks add up
// to the week's boxes.
class DailyTaskController : public GlobalSystem<DailyTaskController>, public IInitable {
 public:
  static constexpr int32_t kHonor = 1, kChain = 2;
  void Init() override;
  bool IsOpen() const;

  // --- tasks, by their slots
  std::vector<int32_t> Slots();  // in the order shown: the honour task, then the chain, with claimed tasks last
  const StorageDailyTaskDetail* Detail(int32_t slot) const;  // null: the slot is empty
  BaseGameTask& TaskOf(int32_t slot);
  bool IsUnlocked(int32_t slot);  // true: the task counts now, or is done
  struct Pay {
    std::vector<ItemData> items;
    int32_t points = 0;
  };
  Pay PayOf(int32_t slot) const;
  Pay Claim(int32_t slot);  // returns what it grants; empty: the task isn't done, or was claimed

  // --- the week's boxes
  std::vector<RowRef<WeeklyReward>> Boxes();
  bool IsReached(const WeeklyReward& box) const;
  bool IsClaimed(const WeeklyReward& box) const;
  std::vector<ItemData> Claim(const WeeklyReward& box);  // returns what it grants; empty: not reached, or claimed
  int32_t Points() const;                                // of this week
  int64_t WeekLeftMs() const;

  bool HasClaim();
  bool HasUnseenTask();  // a task was finished since the window last opened by itself, and can still be claimed
  bool PopsUp() const;
  void OnShown(bool bySelf);  // called when the window has opened; bySelf: without a tap

  // For developers:
  void NewDay();  // starts a new day, whatever the date
  void NewWeek();
  void Stop();  // no task counts until the next second

 private:
  void OnLogin();
  void OnTick();
  void Open();
  void OnTask(int32_t slot);
  bool HasFinishedTask();  // and not claimed yet
  void Stop(int32_t slot);
  void Follow();
  bool Counts(int32_t slot);
  int32_t FirstOpen();  // the slot of the chain that counts now; one past the end when all are done

  void DrawHonor();
  void DrawChain();
  bool DrawNext();
  bool IsNewbie();
  RowRef<Normal> DrawNormal(int32_t slot, int32_t difficulty, const std::vector<int32_t>& targets);
  void Put(int32_t slot, int32_t type, int32_t row, int32_t task, int32_t pay);
  StorageGameTask& RecordOf(int32_t slot) const;
  std::array<std::string, 3> KindsOf(int32_t slot);
  std::string KindOf(int32_t slot);

  mutable DailyTaskConfigManager tables_;             // read on first use
  std::vector<std::unique_ptr<BaseGameTask>> tasks_;  // by slot, from 1
  std::vector<int32_t> counted_;                      // the task that counts in each slot; 0: none
  bool ready_ = false;                                // the player has logged in
  int32_t failed_ = 0;                                // the day on which no honour task could be drawn
};
