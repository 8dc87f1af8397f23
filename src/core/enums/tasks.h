#pragma once
#include <cstdint>

// Tasks and cards.

enum class GameTaskCategory : int32_t {
  None,
  Level,
  MatchTimes,
  UseBoost,
  GainStar,
  GainWeeklyCollect,
  CostResource,
  GainResource,
  LevelChest,
  StarChest,
  OnlineTime,
  JoinTeam,
  ModifyName,
  TeamAskHelp,
  HelpTeammate,
  WeekChallengeUpgrade,
  GainScrewWeeklyCollect,
  ScrewWeekChallengeUpgrade
};

enum class GameTaskType : int32_t {
  FinishLevel = 101,
  StartLevel = 102,
  FinishLevelWithDifficult = 103,
  ContinuousFinishLevel = 104,  // won in a row
  FinishLevelFirst = 105,       // won at the first attempt
  PassSpecifiedLevel = 106,     // highest level passed
  MatchTimes = 201,
  MatchSpecifiedTimes = 202,
  UseBoost = 301,
  UseSpecifiedBoost = 302,
  GainStar = 401,
  GainFullStar = 402,
  GainWeeklyCollect = 501,
  CostResource = 601,
  CostPropItem = 602,
  CostCoin = 603,
  GainResource = 701,
  GainPropItem = 702,
  GainCoin = 703,
  LevelChest = 801,
  StarChest = 901,
  OnlineTime = 1001,
  JoinTeam = 1101,
  ModifyName = 1201,
  TeamAskHelp = 1301,
  HelpTeammate = 1401,
  WeekChallengeUpgrade = 1501,
};

enum class DailyTaskModelTaskType : int32_t {
  Honor = 1,
  Newbie = 2,
  Normal = 3,
};

enum class ENewbeTaskState : int32_t {
  Lock,      // not started
  NoReward,  // started, goal not reached
  CanClaim,  // goal reached
  Claimed,
};

enum class CardType : int32_t {
  Gold = 1,
  Silver = 2,
  Copper = 3,
};

enum class CardStatus : int32_t {
  No,      // not held
  Get,     // held, not seen yet
  Showed,  // held and seen
};

enum class CardSource : int32_t {
  chip,  // the names are sent to analytics, so keep them
  star,
  level,
  customized,
};
