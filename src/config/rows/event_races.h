#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Streaks and races.

// base: one row.
struct WinStreakBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t TurnTime = 0;                  // seconds
  int32_t TimeLimit = 0;                 // seconds for a challenge
  int32_t FailWaitTime = 0;              // seconds
  int32_t SuccessWaitTime = 0;           // unused
  int32_t RobotCnt = 0;                  // unused
  std::vector<int32_t> HardControllCnt;  // steps 5, 6, 7: more robots than this are cut
  std::vector<int32_t> HardControllMin;  // to at least this
  std::vector<int32_t> HardControllMax;  // to at most this
  std::vector<int32_t> RewardId;         // unused
  std::vector<int32_t> RewardCnt;        // the first is the prize in coins
};

// outrate: by ascending LevelRange.
struct WinStreakOutRate {
  int32_t Id = 0;
  int32_t LevelRange = 0;           // up to this main level
  std::vector<int32_t> OutRateMin;  // percent that drop out, by difficulty
  std::vector<int32_t> OutRateMax;  // exclusive
  std::vector<int32_t> UseBoost;    // unused
  int32_t UpRate = 0;               // percent added after boosters or a revive
};

// robot
struct WinStreakRobot {
  std::string Name;
};

// base: one row.
struct BoxingDuelBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> MatchTime;      // seconds: least, most
  int32_t TurnTime = 0;                // seconds; one duel in each
  int32_t ContinueTime = 0;            // seconds of a duel
  std::vector<int32_t> MatchRewardId;  // when a duel is found
  std::vector<int32_t> MatchRewardCnt;
  std::vector<int32_t> WinRewardId;
  std::vector<int32_t> WinRewardCnt;
};

// score: the last row serves all further tries.
struct BoxingDuelScore {
  int32_t EnterTimes = 0;  // unused: the first row is for the first try
  int32_t GetScore = 0;
};

// robot
struct BoxingDuelRobot {
  int32_t Interval = 0;            // seconds
  std::vector<int32_t> Selection;  // bounds of its lead; the first is unused
  std::vector<int32_t> AddProb;    // percent for each band
  std::vector<int32_t> AddScore;
  std::vector<int32_t> AddWeight;  // for each score
};

// base: one row.
struct SpeedRaceBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// race: one row for a race.
struct SpeedRaceRace {
  int32_t RaceLevel = 0;
  std::string RaceDesc;  // text key
  int32_t WinScore = 0;  // wins needed
  std::vector<int32_t> WinRewardIds;
  std::vector<int32_t> WinRewardCnt;
  int32_t RobotDownDifficult = 0;  // lost races that make robots easier
  int32_t MaxDifficultWin = 0;     // won events that make them hardest
  int32_t Interval = 0;            // seconds between robot steps
  std::vector<int32_t> Robot1;     // the four robots, easiest group
  std::vector<int32_t> Robot2;
  std::vector<int32_t> Robot3;
  std::vector<int32_t> Robot4;  // the four robots, hardest group
};

// robot
struct SpeedRaceRobot {
  int32_t Difficult = 0;
  std::vector<int32_t> StepScore;         // fixed scores of the first steps
  std::vector<int32_t> StepRandomWeight;  // percent: gain, stay, fall to 0
  int32_t FailLimit = 0;                  // falls in a race
  int32_t NotAddLimit = 0;                // steps without gain
};

// name: at least four.
struct SpeedRaceName {
  std::string Name;
};

// base: one row.
struct StarChallengeBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::string ResPath;
  std::string Atlas;
};

// rewards
struct StarChallengeRewards {
  int32_t Id = 0;
  std::vector<int32_t> Ranking;          // one rank, or from, to
  int32_t BoxType = 0;                   // colour 1 to 5
  std::vector<int32_t> RandomRewardID1;  // three pools
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;  // percent
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
  std::vector<int32_t> RandomRewardID3;
  std::vector<int32_t> RandomRewardCnt3;
  std::vector<int32_t> RandomRewardPro3;
};

// robot
struct StarChallengeRobot {
  int32_t Id = 0;
  int32_t Ranking = 0;              // robots in this band
  std::vector<int32_t> RandomStar;  // gain of a step; one is drawn
  std::vector<int32_t> RandomWeight;
  int32_t Interval1 = 0;  // seconds
  int32_t Interval2 = 0;  // seconds
  int32_t Interval3 = 0;  // seconds
};

// robotinit
struct StarChallengeRobotInit {
  int32_t Id = 0;
  int32_t Ranking = 0;              // robots in this band
  std::vector<int32_t> RandomStar;  // at the start; one is drawn
  std::vector<int32_t> RandomWeight;
};

// names: names for robots.
struct StarChallengeNames {
  std::string Name;
};

// base: one row.
struct SuperStarBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopCd = 0;  // seconds
};

// rewards
struct SuperStarRewards : StarChallengeRewards {};

// winstreak: row i serves a streak of i; five rows.
struct SuperStarWinStreak {
  int32_t WinStreak = 0;
  int32_t Multiple = 0;
};

// base: one row.
struct SuperWinstreakBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// stage: ids from 1 without gaps.
struct SuperWinstreakStage {
  int32_t Id = 0;
  std::vector<int32_t> TargetWinCnts;  // ascending
  std::vector<int32_t> RewardIds;      // SuperWinstreakReward for each target
};

// reward: at most seven items.
struct SuperWinstreakReward {
  int32_t Id = 0;
  int32_t RewardType = 0;  // unused
  int32_t BoxType = 0;     // look of the box
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// base: one row.
struct FruitWinstreakBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> NeedWinstreakCnts;  // wins for each round; the last one repeats
};

// reward
struct FruitWinstreakReward {
  int32_t Id = 0;
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t Rate = 0;   // weight
  int32_t Round = 0;  // first round that can give it
};
