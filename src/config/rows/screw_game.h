#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/game.h"
#include "config/rows/game_system.h"

// The screw puzzle.

namespace ScrewGame {
// Configs/ScrewGame/global: one row. The lists are prices for continuing a lost level: the first time, the second time
// and so on. The last one repeats.
struct Global {
  std::vector<int32_t> CoinPlayOn;          // when all slots are full, or for any reason not listed here
  std::vector<int32_t> CoinLimitTimeLevel;  // when the time is up
  std::vector<int32_t> CoinBomb;            // when a bomb has gone off
  std::vector<int32_t> CoinIce;             // when only frozen screws are left
  std::vector<int32_t> CoinShutter;         // when closed shutters leave no screw to take
  int32_t TimeLimitTimeLevel = 0;           // seconds that continuing adds after the time is up
  int32_t LevelChestUnlcok = 0;
  int32_t WeeklyChallengeUnlcok = 0;
  int32_t DailyBonusUnlcok = 0;           // unused
  int32_t LowerRevivePackNotBuyTime = 0;  // refusals after which a cheaper pack is offered
  int32_t AvatarUnlock = 0;               // unused
  int32_t PassLevel = 0;                  // unused
  int32_t PassLevelClover = 0;            // unused
  int32_t HammerCoin = 0;                 // price of breaking a panel
  int32_t ScrewHoleCoin = 0;              // price of another slot
  int32_t ExtraBoxCoin = 0;               // price of another box
  int32_t WeekRankLockLevel = 0;          // unused
  int32_t TeamPassDayLimit = 0;           // unused
  int32_t LuckySpinAdPopCD = 0;           // seconds
  int32_t BonusAdPopCD = 0;               // unused
  int32_t AdHoleAddLevel = 0;             // unused
  int32_t AdHoleAddPlayTimes = 0;         // defeats on a level before another slot is offered there for an ad
  int32_t ItemPurchaseNum = 0;            // boosters in one purchase
};
}  // namespace ScrewGame

// Configs/ScrewGame/screwlevels: in order of the main levels.
struct ScrewLevels {
  int32_t Id = 0;
  int32_t TestALevelId = 0;  // for test group 3; 0: use the columns without "Test"
  int32_t TestATimelimit = 0;
  int32_t TestAIsTimeLevel = 0;
  int32_t TestADifficulty = 0;
  int32_t TestBLevelId = 0;  // for test group 4; 0: use the columns without "Test"
  int32_t TestBTimelimit = 0;
  int32_t TestBIsTimeLevel = 0;
  int32_t TestBDifficulty = 0;
  int32_t TestCLevelId = 0;  // for test group 1; 0: use the columns without "Test"
  int32_t TestCTimelimit = 0;
  int32_t TestCIsTimeLevel = 0;
  int32_t TestCDifficulty = 0;
  int32_t LevelId = 0;      // level file
  int32_t TimeLimit = 0;    // seconds
  int32_t IsTimeLevel = 0;  // 1: timed
  int32_t Difficulty = 0;
};

// Configs/ScrewGame/screwlooplevels: follow the last main level, again and again.
struct ScrewLoopLevels {
  int32_t Id = 0;
  int32_t LevelId = 0;      // level file
  int32_t TimeLimit = 0;    // seconds
  int32_t IsTimeLevel = 0;  // 1: timed
  int32_t Difficulty = 0;
};

// Configs/ScrewGame/screwfeatureunlockinfo: by ascending UnlockLevel.
struct ScrewFeatureUnlockInfo {
  int32_t Id = 0;
  int32_t FeatureType = 0;
  int32_t UnlockLevel = 0;    // for test group 1
  int32_t UnlockLevelTB = 0;  // for the other test groups
};

// Configs/ScrewGame/screwlevelchest: the last row repeats.
struct ScrewLevelChest {
  int32_t Level = 0;  // levels to win until it is full
  std::vector<int32_t> RandomRewardID;
  std::vector<int32_t> RandomRewardCnt;
  std::vector<int32_t> RandomRewardPro;  // weights
};

// Configs/ScrewGame/screwweeklychallenge: the last week is followed by the first one again.
struct ScrewWeeklyChallenge {
  int32_t Week = 0;
  std::string WeekName;     // unused
  std::string WeekPicture;  // unused
  int32_t RewardGroup = 0;  // of ScrewWeeklyChallengeReward
  int64_t StarTimeSec = 0;  // ms in spite of the name; inclusive
  int64_t EndTimeSec = 0;   // ms in spite of the name; exclusive
};

// Configs/ScrewGame/screwweeklychallengereward
struct ScrewWeeklyChallengeReward : WeeklyChallengeReward {};

namespace ScrewGame {
// Configs/ScrewGame/screwrevivegiftpack
struct ScrewReviveGiftPack : ::Game::ReviveGiftPack {};
}  // namespace ScrewGame

// Configs/ScrewGame/screwicebreak: one row.
struct ScrewIceBreak : TMIceBreak {};
