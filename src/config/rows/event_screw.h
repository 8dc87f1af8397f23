#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/event_offers.h"
#include "config/rows/event_passes.h"
#include "config/rows/event_races.h"

// Events of the screw puzzle.
// The comment of each row begins with the name of its table in the event.

// base: levels are screw levels.
struct ScrewCoinGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopCd = 0;  // seconds; 0: 3600
  int32_t ShopId = 0;
  int32_t Discount = 0;  // percent
  int32_t LmtNum = 0;    // most purchases in a run of the event
};

// base: read as ScrewCoinGiftPackBase.
struct ScrewLiveGiftPackBase : ScrewCoinGiftPackBase {};

// base: one row; levels are screw levels.
struct ScrewOnePlusOneGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopCD = 0;     // seconds
  int32_t Group100 = 0;  // level from which players who have never paid get group 100
  int32_t Group500 = 0;  // level from which they get group 500
};

// giftpack
struct ScrewOnePlusOneGiftPackGiftPack {
  int32_t Id = 0;
  int32_t ShopId = 0;
  std::vector<int32_t> ItemIds1;  // unused: the shop row has the items that are bought
  std::vector<int32_t> ItemNums1;
  std::vector<int32_t> ItemIds2;  // the free items
  std::vector<int32_t> ItemNums2;
};

// base: read as EndlessGiftPackBase.
struct ScrewEndlessGiftBase : EndlessGiftPackBase {};

// reward: steps of the chains, read as EndlessGiftPackRewards.
struct ScrewEndlessGiftReward {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t Index = 0;  // position in the chain, from 0
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnt;
  int32_t ShopId = 0;  // 0: free
  int32_t IsBox = 0;   // 1: shown as a box
};

// base: levels are screw levels.
struct ScrewTripleGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Gifts;  // three single packs, then the one with all three
  int32_t PopCD = 0;           // unused
};

// rewards: read as TripleGiftPackBase.
struct ScrewTripleGiftPackRewards {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t Discount = 0;  // percent; 100 hides the tag
};

// base: levels are screw levels.
struct ScrewGoldenPassBase {
  int32_t Id = 0;
  int32_t ShowLevel = 0;  // level from which it is shown
  int32_t OpenLevel = 0;
  int32_t ShopId1 = 0;
  int32_t EnergyMax = 0;              // energy cap for buyers, until the reward phase ends
  std::vector<int32_t> BuyRewardIds;  // unused
  std::vector<int32_t> BuyRewardCnt;  // unused
};

// rewards: one row for each level, by ascending Point.
struct ScrewGoldenPassRewards {
  int32_t Id = 0;
  int32_t GroupId = 0;  // Id of the base row
  int32_t Level = 0;
  int32_t Point = 0;  // total points
  std::vector<int32_t> FreeRewardID;
  std::vector<int32_t> FreeRewardCnt;
  int32_t FreeIsBox = 0;  // 0: shows the items; otherwise the look of the chest
  std::vector<int32_t> PayRewardID;
  std::vector<int32_t> PayRewardCnt;
  int32_t PayIsBox = 0;  // 0: shows the items; otherwise the look of the chest
};

// cyclicrewards: the reward that repeats after the last level.
struct ScrewGoldenPassCyclicRewards : GoldenPassCyclicRewards {};

// base: one row; levels are screw levels.
struct ScrewSealSpeedRaceBase {
  int32_t ShowLevel = 0;
  int32_t OpenLevel = 0;
  int32_t PopCd = 0;               // seconds; 0: 3600
  int32_t Stage1FreeRewardId = 0;  // reward before the first race of each run
};

// race: one row for each race; at most four.
struct ScrewSealSpeedRaceRace {
  int32_t RaceId = 0;
  std::string RaceDesc;
  int32_t WinLevel = 0;  // wins needed
  std::vector<int32_t> WinRewardIds;
  std::vector<int32_t> WinRewardCnt;
  int32_t RobotDownDifficult = 0;    // races lost in a row after which robots get easier
  int32_t MaxDifficultWin = 0;       // events won in a row after which robots are hardest
  int32_t Interval = 0;              // seconds between robot steps
  std::vector<int32_t> RobotGroup1;  // robots, easiest group
  std::vector<int32_t> RobotGroup2;
  std::vector<int32_t> RobotGroup3;
  std::vector<int32_t> RobotGroup4;  // robots, hardest group
};

// robot
struct ScrewSealSpeedRaceRobot {
  int32_t Difficult = 0;
  std::vector<int32_t> StepRandomWeight;  // percent; the first is the chance to make a step
  int32_t NotAddLimit = 0;                // most missed steps in a row
};

// robotname: at least four.
struct ScrewSealSpeedRaceRobotName {
  std::string Name;
};

// base: one row; levels are screw levels.
struct ScrewWaveDuelBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t ActivityTime = 0;  // seconds of a duel
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t BoxType = 0;    // unused
  int32_t PopCd = 0;      // seconds; 0: 3600
  int32_t FirstTry = 0;   // boxes for a level won at the first try
  int32_t SecondTry = 0;  // boxes at the second try
  int32_t OtherTry = 0;   // boxes at any later try
};

// playerscore: how the robot adapts to the player.
struct ScrewWaveDuelPlayerScore {
  int32_t Id = 0;
  int32_t TimeCheck = 0;        // seconds after the start from which the row applies
  std::vector<int32_t> Robot1;  // index of the robot row for each bound in Score1
  std::vector<int32_t> Robot2;  // index of the robot row for each bound in Score2
  std::vector<int32_t> Score1;  // bounds of the player's lead
  std::vector<int32_t> Score2;  // bounds of the robot's lead
};

// robot
struct ScrewWaveDuelRobot {
  int32_t Difficult = 0;
  std::vector<int32_t> StepRandomScore;  // boxes in a step; one number is drawn
  std::vector<int32_t> StepRandomScoreWeight;
  std::vector<int32_t> RobotCD;  // seconds until the next step; one number is drawn
  std::vector<int32_t> RobotCDWeight;
};

// robotname
struct ScrewWaveDuelRobotName {
  std::string Name;
};

// base: read as WinStreakBase.
struct ScrewWinStreakBase : WinStreakBase {};

// outrate: read as WinStreakOutRate.
struct ScrewWinStreakOutRate {
  int32_t Id = 0;
  int32_t LevelRange = 0;
  std::vector<int32_t> OutRateMin;
  std::vector<int32_t> OutRateMax;
  int32_t UpRate = 0;
  std::vector<int32_t> UseBoost;
};

// robot: read as WinStreakRobot.
struct ScrewWinStreakRobot {
  std::string Name;
};

// base: one row; levels are screw levels.
struct ScrewWinStreak60Base {
  int32_t Id = 0;
  int32_t ShowLevel = 0;  // level from which it is shown
  int32_t OpenLevel = 0;
  int32_t PopCD = 0;  // seconds; 0: 900
};

// rewards: ids from 0 without gaps.
struct ScrewWinStreak60Rewards {
  int32_t Id = 0;
  int32_t RewardLevel = 0;  // wins in a row
  int32_t BoxType = 0;      // look of the chest
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RandomRewardCnt;
};
