#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Streaks and races.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct WinStreakBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t TurnTime = 0;                  // seconds of a round
  int32_t TimeLimit = 0;                 // seconds for a challenge
  int32_t FailWaitTime = 0;              // seconds from a lost challenge to the next one
  int32_t SuccessWaitTime = 0;           // unused
  int32_t RobotCnt = 0;                  // unused
  std::vector<int32_t> HardControllCnt;  // limits for the robots that are left after steps 5, 6 and 7
  std::vector<int32_t> HardControllMin;  // if more are left, their number is drawn instead: lowest result
  std::vector<int32_t> HardControllMax;  // highest result
  std::vector<int32_t> RewardId;         // unused
  std::vector<int32_t> RewardCnt;        // the first number is the prize in coins, which all winners share
};

// outrate: by ascending LevelRange. Above the last one, the first row applies.
struct WinStreakOutRate {
  int32_t Id = 0;
  int32_t LevelRange = 0;           // highest main level to which the row applies
  std::vector<int32_t> OutRateMin;  // percent of the robots that drop out, by difficulty
  std::vector<int32_t> OutRateMax;  // exclusive
  std::vector<int32_t> UseBoost;    // unused
  int32_t UpRate = 0;               // percent added after two boosters or a revive
};

// robot
struct WinStreakRobot {
  std::string Name;
};

// base: one row.
struct BoxingDuelBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> MatchTime;      // seconds that the search for an opponent seems to take: least, most
  int32_t TurnTime = 0;                // seconds of a turn, in which one duel is possible
  int32_t ContinueTime = 0;            // seconds that a duel lasts
  std::vector<int32_t> MatchRewardId;  // reward when an opponent is found
  std::vector<int32_t> MatchRewardCnt;
  std::vector<int32_t> WinRewardId;
  std::vector<int32_t> WinRewardCnt;
};

// score: the last row is for all further tries.
struct BoxingDuelScore {
  int32_t EnterTimes = 0;  // unused: the rows are in the order of the tries
  int32_t GetScore = 0;
};

// robot
struct BoxingDuelRobot {
  int32_t Interval = 0;            // seconds
  std::vector<int32_t> Selection;  // bounds of the robot's lead, which divide it into bands; the first is unused
  std::vector<int32_t> AddProb;    // chance to score in each band, in percent
  std::vector<int32_t> AddScore;
  std::vector<int32_t> AddWeight;  // weight of each score
};

// base: one row.
struct SpeedRaceBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// race: one row for each race.
struct SpeedRaceRace {
  int32_t RaceLevel = 0;
  std::string RaceDesc;  // text key
  int32_t WinScore = 0;  // wins needed
  std::vector<int32_t> WinRewardIds;
  std::vector<int32_t> WinRewardCnt;
  int32_t RobotDownDifficult = 0;  // races lost in a row after which robots get easier
  int32_t MaxDifficultWin = 0;     // events won in a row after which robots are hardest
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
  std::vector<int32_t> StepRandomWeight;  // percent: scores, stands still, falls back to 0
  int32_t FailLimit = 0;                  // most falls in a race
  int32_t NotAddLimit = 0;                // most steps in a row without a score
};

// name: at least four.
struct SpeedRaceName {
  std::string Name;
};

// base: one row.
struct StarChallengeBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::string ResPath;  // unused
  std::string Atlas;
};

// rewards
struct StarChallengeRewards {
  int32_t Id = 0;
  std::vector<int32_t> Ranking;          // one rank, or a range: from, to
  int32_t BoxType = 0;                   // colour 1 to 5
  std::vector<int32_t> RandomRewardID1;  // at most one item is drawn from each of three pools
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
  int32_t Ranking = 0;              // number of robots in this band
  std::vector<int32_t> RandomStar;  // stars for a step; one number is drawn
  std::vector<int32_t> RandomWeight;
  int32_t Interval1 = 0;  // seconds between steps in the first half; only the first row counts
  int32_t Interval2 = 0;  // the same up to 80% of the time
  int32_t Interval3 = 0;  // the same after that
};

// robotinit
struct StarChallengeRobotInit {
  int32_t Id = 0;
  int32_t Ranking = 0;              // number of robots in this band
  std::vector<int32_t> RandomStar;  // stars at the start; one number is drawn
  std::vector<int32_t> RandomWeight;
};

// names: for robots.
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

// winstreak: row i is for i wins in a row; five rows.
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
  std::vector<int32_t> NeedWinstreakCnts;  // wins needed in each round; the last number repeats
};

// reward
struct FruitWinstreakReward {
  int32_t Id = 0;
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t Rate = 0;   // weight
  int32_t Round = 0;  // first round in which it can be drawn
};
