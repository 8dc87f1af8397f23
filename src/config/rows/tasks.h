#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Daily tasks and tasks for new players.

// Configs/GameTask/category: unused.
struct Category {
  int32_t Id = 0;
  std::string Key;
};

namespace GameTask {
// Configs/GameTask/tasktype
struct TaskType {
  int32_t Id = 0;        // GameTaskType
  int32_t Category = 0;  // unused
  std::string Loc;       // text key
  std::string Key;       // name in statistics
};

// Configs/GameTask/task
struct Task {
  int32_t Id = 0;
  int32_t Type = 0;            // GameTaskType
  int32_t Category = 0;        // GameTaskCategory
  std::vector<int32_t> Param;  // the first number is the target; 1 if there is none
};
}  // namespace GameTask

namespace DailyTask {
// Configs/DailyTask/base: one row.
struct Base {
  int32_t UnlockLevel = 0;     // main level
  int32_t NormalCount = 0;     // tasks per day besides the honour task
  int32_t NewbieDuration = 0;  // seconds after the daily tasks unlock in which a player can get newbie tasks
  int64_t InstallTime = 0;     // Unix time in seconds; players who installed earlier get no newbie tasks
};

// Configs/DailyTask/target: unused.
struct Target {
  int32_t Id = 0;
  int32_t TaskType = 0;
  int32_t Des = 0;
};
}  // namespace DailyTask

// Configs/DailyTask/newbie: offered in this order, without those that the player can't do yet.
struct Newbie {
  int32_t Id = 0;
  int32_t TaskId = 0;         // a GameTask.Task
  int32_t Target = 0;         // kind of task; besides the honour task, each occurs once a day at most
  std::vector<int32_t> Args;  // unused
};

// Configs/DailyTask/normal
struct Normal {
  int32_t Id = 0;
  int32_t TaskId = 0;      // a GameTask.Task
  int32_t Difficulty = 0;  // tier
  int32_t Target = 0;      // kind of task; besides the honour task, each occurs once a day at most
};

// Configs/DailyTask/honor
struct Honor {
  int32_t Id = 0;          // 0 is the player's first honour task
  int32_t TaskId = 0;      // a GameTask.Task
  int32_t Difficulty = 0;  // tier
  int32_t Target = 0;
  std::vector<int32_t> Args;  // unused
  int32_t Duration = 0;       // seconds
};

// Configs/DailyTask/targetlimit
struct TargetLimit {
  int32_t Id = 0;              // slot, 1 is the honour task
  std::vector<int32_t> Limit;  // allowed kinds of tasks (Target)
};

// Configs/DailyTask/difficultydraw: one row for each day with tasks; after the last one, the first follows.
struct DifficultyDraw {
  int32_t Id = 0;
  std::vector<int32_t> Difficulty;  // tier of each slot
};

// Configs/DailyTask/honorreward
struct HonorReward {
  int32_t Id = 0;
  int32_t Difficulty = 0;
  std::vector<int32_t> RwdId;
  std::vector<int32_t> RwdNum;
  int32_t BoxType = 0;  // unused
  int32_t Point = 0;    // towards the weekly boxes
};

// Configs/DailyTask/newbienormalreward: one round for each day with tasks; after the last one, the first follows.
struct NewbieNormalReward {
  int32_t Id = 0;
  int32_t Round = 0;
  int32_t Pos = 0;  // slot
  std::vector<int32_t> RwdId;
  std::vector<int32_t> RwdNum;
  int32_t BoxType = 0;  // unused
  int32_t Point = 0;    // towards the weekly boxes
};

// Configs/DailyTask/weeklyreward
struct WeeklyReward {
  int32_t Id = 0;
  int32_t Round = 0;  // week
  int32_t Idx = 0;    // position of the box
  int32_t Point = 0;  // points needed
  std::vector<int32_t> RwdId;
  std::vector<int32_t> RwdNum;
  bool IsLoop = false;  // true for the first box: its round repeats after the last one
};
