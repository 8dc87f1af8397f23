/*
 * Declares what is announced about tasks, sign-in and cards. Two events are types with data and
 * start out blank, so a listener sees defaults for whatever the sender didn't set; the rest are
 * plain names, each spelled like its constant.
 */
#pragma once
#include <map>
#include "core/enums/tasks.h"
#include "core/events.h"

// Tasks, sign-in and cards.

struct GameTaskEvent : GameEvent<"GAME_TASK_EVENT"> {
  GameTaskCategory Category = GameTaskCategory::None;
  std::map<int32_t, int32_t> DicData;
  std::vector<int32_t> ListData;
  std::string StringData;
};

struct SignedSuccessEvent : GameEvent<"SignedSuccess"> {
  bool success = false;
};

namespace EventName {
inline constexpr char CollectCardRefresh[] = "CollectCardRefresh";
inline constexpr char DailyTaskDailyRefresh[] = "DailyTaskDailyRefresh";
inline constexpr char DailyTaskHonorRefreshOnTimeEnd[] = "DailyTaskHonorRefreshOnTimeEnd";
inline constexpr char DailyTaskWeeklyRefresh[] = "DailyTaskWeeklyRefresh";
inline constexpr char SignInWheelBuySuccess[] = "SignInWheelBuySuccess";
inline constexpr char SignInWheelSignSuccess[] = "SignInWheelSignSuccess";
}  // namespace EventName
