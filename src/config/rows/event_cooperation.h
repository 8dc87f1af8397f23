#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Events of two, and the last one standing.

// base: one row.
struct PartnerBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t ShopId = 0;
  int32_t BuyLimit = 0;                     // a day
  int32_t SpinCost = 0;                     // tokens
  int32_t RecommendCnt = 0;                 // robots offered at a time
  int32_t RobotCd = 0;                      // seconds until others are offered
  int32_t InitTockenCnt = 0;                // given once
  std::vector<int32_t> SpinMultiple;        // to choose from
  std::vector<int32_t> MultiBtnStyle;       // 1 green, 2 purple, 3 grey
  std::vector<int32_t> DifficultyMultiple;  // tokens for a won level, by difficulty
  std::vector<int32_t> WinStreakMultiple;   // the same by streak; the last one repeats
};

// reward: stages; ids without gaps.
struct PartnerReward {
  int32_t Id = 0;
  int32_t NeedScore = 0;  // for this stage alone
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t BoxType = 0;  // 0: items; else look of the box
};

// turntable
struct PartnerTurntable {
  int32_t Score = 0;
  int32_t Weight = 0;
  bool Free = false;  // the next spin costs nothing
};

// robot: the first row that fits serves a day.
struct PartnerRobot {
  int32_t Id = 0;
  int32_t LvLow = 0;      // from this stage
  int32_t LvHigh = 0;     // before this stage
  int32_t PassTimes = 0;  // above 0: capped by yesterday's won levels
  int32_t PerTime = 0;    // seconds between spins
  int32_t Multi = 0;      // factor of its score
  int32_t Times = 0;      // spins a day
  bool Pack = false;      // row for players with the gift pack
  bool LastDay = false;   // row for the last day
};

// base: one row.
struct PersistBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t MaxRewardId = 0;  // main prize
  int32_t MaxRewardCnt = 0;
  int32_t PassLevel = 0;      // won levels for the free tokens
  int32_t FreeCnt = 0;        // those tokens
  int32_t BuyTokenLevel = 0;  // sure wins with a token pack
  int32_t ReviveLevel = 0;    // sure wins with a revive
  int32_t GiftShopId = 0;
  int32_t ReviveShopId = 0;
};

// level: ids from 1 without gaps.
struct PersistLevel {
  int32_t Id = 0;
  int32_t RanCnt = 0;               // boxes that can hold something
  int32_t BoxType = 0;              // look
  std::vector<int32_t> BoxIds;      // fixed boxes; a 0 makes the level a chance
  std::vector<int32_t> RadBoxIds;   // what can be won
  std::vector<int32_t> Weight;      // also percent to win
  std::vector<int32_t> PRadBoxIds;  // for players who paid in this run
  std::vector<int32_t> PWeight;     // also percent to win
};

// box
struct PersistBox {
  int32_t Id = 0;
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
};
