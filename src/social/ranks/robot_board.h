#pragma once
#include "social/ranks/rank_source.h"

struct StorageRobotRankData;

// Draws badges of past seasons for up to two of the robots; 0 for the others.
std::vector<int32_t> DrawRobotBadges(size_t robots);

// A live event's leaderboard on which all others are robots. It is kept in the save under the event's name. Each run
// has new robots.
//   RobotBoard ranks{"MarblesActivity", 99, {this, run}, {this, &MarblesController::Seed},
//                    {this, &MarblesController::Advance}};
class RobotBoard : public RankSource {
 public:
  using Rule = engine::Callback<void(StorageRobotRankData&)>;
  // The event's rules: seed gives new robots their first scores, advance raises them, before each list.
  RobotBoard(std::string name, size_t robots, engine::Callback<RankedRun()> run, Rule seed, Rule advance);
  engine::Task<std::optional<RankList>> List() override;  // answers immediately
  StorageRobotRankData& Board();                          // with the robots of the current run
  void Reset();                                           // the next call of List or Board makes new robots

 private:
  void MakeRobots(StorageRobotRankData& board) const;
  std::string name_;
  size_t robots_;
  engine::Callback<RankedRun()> run_;
  Rule seed_, advance_;
};
