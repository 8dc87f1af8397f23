#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The duel.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct PVPBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> WinstreakScores;  // points for a won duel, by streak; the last number repeats
  int32_t CostCoin = 0;                  // coins to enter a duel
  int32_t RewardCoin = 0;
  std::vector<int32_t> WinstreakCoin;  // price of keeping a streak after a defeat, by its length
  int32_t SpareRobot = 0;              // duels with robots per day
  int32_t DayLimit = 0;                // duels per day
  int32_t RobotCD = 0;                 // least seconds between duels with robots
  int32_t PopCd = 0;                   // seconds; 0 means 300
};

// rank
struct PVPRank {
  int32_t Order = 0;  // rank
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
  int32_t BoxType = 0;  // 1 to 4; otherwise no box
};

// robot
struct PVPRobot {
  int32_t Order = 0;                    // difficulty, which the server chooses
  int32_t TagetSelectPer = 0;           // chance to take a target next, in percent
  int32_t MissPer = 0;                  // chance of a mistake at each tap, in percent
  std::vector<int32_t> ClickInterval;   // ms: least (included), most (excluded)
  std::vector<int32_t> TripleInterval;  // added after each match, in ms: least (included), most (excluded)
  int32_t WindmillUsePer = 0;           // percent
  int32_t BroomUsePer = 0;              // percent
  int32_t MagnetUsePer = 0;             // percent
  int32_t WindmillCnt = 0;              // boosters at the start
  int32_t BroomCnt = 0;                 // boosters at the start
  int32_t MagnetCnt = 0;                // boosters at the start
};
