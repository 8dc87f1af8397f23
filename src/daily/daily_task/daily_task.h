#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>
#include "config/feature_config_managers.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "daily/tasks/game_task.h"

// Tasks that the player finishes while he plays anyhow. Slot 1 holds the honour task, which has days of its own; from
// slot 2 on stands the day's chain, of which one after the other counts. What they pay adds up to the week's boxes.
class DailyTaskController : public GlobalSystem<DailyTaskController>, public IInitable {
 public:
  static constexpr int32_t kHonor = 1, kChain = 2;
  void Init() override;
  bool IsOpen() const;

  // --- tasks, by their slots
  std::vector<int32_t> Slots();  // as they are shown: the honour task, then the chain, what is claimed last
  const StorageDailyTaskDetail* Detail(int32_t slot) const;  // none: the slot is empty
  BaseGameTask& TaskOf(int32_t slot);
  bool IsUnlocked(int32_t slot);  // it counts, or is done
  struct Pay {
    std::vector<ItemData> items;
    int32_t points = 0;
  };
  Pay PayOf(int32_t slot) const;
  Pay Claim(int32_t slot);  // granted; nothing when it isn't done, or was claimed

  // --- the week's boxes
  std::vector<RowRef<WeeklyReward>> Boxes();
  bool IsReached(const WeeklyReward& box) const;
  bool IsClaimed(const WeeklyReward& box) const;
  std::vector<ItemData> Claim(const WeeklyReward& box);  // granted; empty: not yet, or claimed already
  int32_t Points() const;                                // of this week
  int64_t WeekLeftMs() const;

  bool HasClaim();
  bool PopsUp() const;
  void OnShown(bool bySelf);  // the window is open

  // For developers:
  void NewDay();  // whatever the date
  void NewWeek();
  void Stop();  // nothing counts until the next second

 private:
  void OnLogin();
  void OnTick();
  void Open();
  void OnTask(int32_t slot);
  void Stop(int32_t slot);
  void Follow();
  bool Counts(int32_t slot);
  int32_t FirstOpen();  // the slot of the chain that counts; past the end when all are done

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
  bool ready_ = false;                                // the player is known
  int32_t failed_ = 0;                                // the day on which no honour task could be drawn
};
