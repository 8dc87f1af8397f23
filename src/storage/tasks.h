#pragma once
#include "storage/record.h"

struct StorageNewbeTaskInfo : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> state;        // ENewbeTaskState
  Stored<int32_t> targetLevel;  // main level
  Stored<uint64_t> startTime;
  Stored<uint64_t> endTime;  // unused
};

struct StorageNewbeTask : StorageBase {
  Stored<int32_t> curId;
  Stored<bool> isDisactive;  // unused
  Stored<bool> todayPoped;
  Stored<bool> mainPoped;
  Stored<bool> startPoped;
  StorageList<StorageNewbeTaskInfo> taskInfos;  // the boxes of the beginners' cake
};

struct StorageGameTask : StorageBase {
  Stored<int32_t> taskId;  // 0: no task
  Stored<int32_t> current;
  Stored<int32_t> rewardStatus;     // 1 claimed
  Stored<uint64_t> uId;             // a number from the player's task counter
  StorageList<int32_t> extraParam;  // item 0: progress that the crazy box showed last
};

struct StorageCrazyBox : StorageBase {
  Stored<int64_t> endTime;
  StorageGameTask currentTask;
  Stored<int32_t> taskLastGateProgress;  // progress that the lobby button showed last
  Stored<int64_t> taskStartTime;         // when the task was drawn
  Stored<int32_t> roundIndex;            // number of rounds done since the crazy box last started
  Stored<bool> isActive;
  Stored<bool> canClaim;  // the task is done and its reward can be claimed
};

struct StorageDailyTaskDetail : StorageBase {
  Stored<uint64_t> createTime;
  Stored<uint64_t> endTime;       // only for the honour task
  Stored<int32_t> pos;            // 1 is the honour task
  Stored<int32_t> dailyTaskType;  // DailyTaskModelTaskType
  Stored<int32_t> idInType;       // row in the table of its type
  Stored<int32_t> rwdIdInType;    // reward row drawn
  StorageGameTask task;
};

struct StorageDailyTask : StorageBase {
  Stored<uint64_t> openTime;  // 0: not open yet
  Stored<int32_t> day;        // number of the day on which the tasks were last drawn
  Stored<int32_t> dayIndex;   // number of earlier days with tasks; selects difficulties and rewards
  Stored<bool> isNewbie;
  Stored<bool> needPop;                      // true: open once more today
  StorageList<int32_t> rewardedNewbieTasks;  // newbie rows claimed
  StorageList<StorageDailyTaskDetail> tasks;
  Stored<uint64_t> nextWeekTime;  // when the next week begins
  Stored<int32_t> point;          // points of this week
  Stored<int32_t> weekHonorCnt;
  Stored<int32_t> weekNewbieNormalCnt;
  Stored<int32_t> weekIndex;                        // number of earlier weeks with tasks; selects the rewards
  StorageDictionary<int32_t, bool> weekRewardInfo;  // weekly rewards claimed by position
  Stored<uint64_t> lastOpenTime;
};
