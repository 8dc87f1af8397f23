#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The event for two partners, and the one in which the player opens boxes until one holds a clown.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct PartnerBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t ShopId = 0;
  int32_t BuyLimit = 0;                     // purchases per day
  int32_t SpinCost = 0;                     // tokens for a spin
  int32_t RecommendCnt = 0;                 // robots offered at a time
  int32_t RobotCd = 0;                      // seconds until other robots are offered
  int32_t InitTockenCnt = 0;                // tokens given once
  std::vector<int32_t> SpinMultiple;        // multiples to choose from
  std::vector<int32_t> MultiBtnStyle;       // 1 green, 2 purple, 3 grey
  std::vector<int32_t> DifficultyMultiple;  // factor for the tokens of a won level, by difficulty
  std::vector<int32_t> WinStreakMultiple;   // tokens for a won level, by streak; the last number repeats
};

// reward: stages; ids without gaps.
struct PartnerReward {
  int32_t Id = 0;
  int32_t NeedScore = 0;  // for this stage alone
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t BoxType = 0;  // 0: shows the items; otherwise the look of the box
};

// turntable
struct PartnerTurntable {
  int32_t Score = 0;
  int32_t Weight = 0;
  bool Free = false;  // the next spin costs nothing
};

// robot: the first row that fits is used for the whole day.
struct PartnerRobot {
  int32_t Id = 0;
  int32_t LvLow = 0;      // first stage to which it applies
  int32_t LvHigh = 0;     // first stage to which it no longer applies
  int32_t PassTimes = 0;  // above 0: no more spins than the levels that the player won yesterday
  int32_t PerTime = 0;    // seconds between spins
  int32_t Multi = 0;      // its score is multiplied by this
  int32_t Times = 0;      // spins a day
  bool Pack = false;      // true: for players with the gift pack
  bool LastDay = false;   // true: for the last day
};

// base: one row.
struct PersistBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t MaxRewardId = 0;  // main prize
  int32_t MaxRewardCnt = 0;
  int32_t PassLevel = 0;  // levels to win on a day for FreeCnt tokens
  int32_t FreeCnt = 0;
  int32_t BuyTokenLevel = 0;  // guaranteed wins after buying tokens
  int32_t ReviveLevel = 0;    // guaranteed wins after a revive
  int32_t GiftShopId = 0;
  int32_t ReviveShopId = 0;
};

// level: ids from 1 without gaps.
struct PersistLevel {
  int32_t Id = 0;
  int32_t RanCnt = 0;               // number of boxes that hold a reward
  int32_t BoxType = 0;              // look of the boxes
  std::vector<int32_t> BoxIds;      // a 0 for each clown; without one, the player can't lose
  std::vector<int32_t> RadBoxIds;   // possible rewards
  std::vector<int32_t> Weight;      // weights of the rewards; their sum is the chance to win, in percent
  std::vector<int32_t> PRadBoxIds;  // the same after a purchase, until this game of boxes is over
  std::vector<int32_t> PWeight;
};

// box
struct PersistBox {
  int32_t Id = 0;
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
};
