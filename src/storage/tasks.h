#pragma once
#include "storage/record.h"

// Tasks.

struct StorageNewbeTaskInfo : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> state;        // 0 not started, 1 running, 2 reached, 3 claimed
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
  Stored<uint64_t> uId;             // from the player's task counter
  StorageList<int32_t> extraParam;  // 0: progress last shown by the crazy box
};

struct StorageCrazyBox : StorageBase {
  Stored<int64_t> endTime;
  StorageGameTask currentTask;
  Stored<int32_t> taskLastGateProgress;  // last shown by the lobby button
  Stored<int64_t> taskStartTime;         // when the task was drawn
  Stored<int32_t> roundIndex;            // rounds done since it started
  Stored<bool> isActive;
  Stored<bool> canClaim;  // the task is done, its reward waits
};

struct StorageDailyTaskDetail : StorageBase {
  Stored<uint64_t> createTime;
  Stored<uint64_t> endTime;       // honour task only
  Stored<int32_t> pos;            // 1 is the honour task
  Stored<int32_t> dailyTaskType;  // 1 honour, 2 newbie, 3 normal
  Stored<int32_t> idInType;       // row in the table of its type
  Stored<int32_t> rwdIdInType;    // reward row drawn
  StorageGameTask task;
};

struct StorageDailyTask : StorageBase {
  Stored<uint64_t> openTime;  // 0: not open yet
  Stored<int32_t> day;        // day number of the last load
  Stored<int32_t> dayIndex;   // days passed; picks the honour difficulty
  Stored<bool> isNewbie;
  Stored<bool> needPop;                      // show once more today
  StorageList<int32_t> rewardedNewbieTasks;  // newbie rows claimed
  StorageList<StorageDailyTaskDetail> tasks;
  Stored<uint64_t> nextWeekTime;  // when the weekly box starts again
  Stored<int32_t> point;          // this week
  Stored<int32_t> weekHonorCnt;
  Stored<int32_t> weekNewbieNormalCnt;
  Stored<int32_t> weekIndex;                        // weeks passed; picks the weekly rewards
  StorageDictionary<int32_t, bool> weekRewardInfo;  // weekly rewards claimed by position
  Stored<uint64_t> lastOpenTime;
};
