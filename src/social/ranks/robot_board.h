#pragma once
#include "social/ranks/rank_source.h"

struct StorageRobotRankData;

// Badges of seasons that are over, for one or two of so many robots; 0 for the others.
std::vector<int32_t> DrawRobotBadges(size_t robots);

// An event's leaderboard of robots alone, kept on the device under the event's name. Each run has robots of its own.
//   RobotBoard ranks{"MarblesActivity", 99, {this, run}, {this, &MarblesController::Seed},
//                    {this, &MarblesController::Advance}};
class RobotBoard : public RankSource {
 public:
  using Rule = engine::Callback<void(StorageRobotRankData&)>;
  // The event's rules: seed gives new robots their first scores, advance raises them, before each list.
  RobotBoard(std::string name, size_t robots, engine::Callback<RankedRun()> run, Rule seed, Rule advance);
  engine::Task<std::optional<RankList>> List() override;  // at once
  StorageRobotRankData& Board();                          // with the robots of the present run
  void Reset();                                           // the next one to ask gets new robots

 private:
  void MakeRobots(StorageRobotRankData& board) const;
  std::string name_;
  size_t robots_;
  engine::Callback<RankedRun()> run_;
  Rule seed_, advance_;
};
