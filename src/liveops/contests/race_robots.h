#pragma once
#include <algorithm>
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "storage/event_races.h"

// Robots that race to a goal. The rows of their table say how each difficulty scores: the first steps are fixed, the
// others random.

// Draws up to `count` new robots, each with a different one of these difficulties, in random order.
inline void DrawRacers(StorageList<StorageRobot>& robots, std::vector<int32_t> difficulties, size_t count,
                       std::vector<std::string> names) {
  engine::Chance().Shuffle(difficulties);
  robots.Clear();
  for (auto& look : DrawRobots(std::min(count, difficulties.size()), std::move(names))) {
    auto robot = engine::New<StorageRobot>();
    robot->name = look.name;
    robot->head = look.avatar;
    robot->headFrame = look.frame;
    robot->difficult = difficulties[robots.Count()];
    robots.Add(std::move(robot));
  }
}

inline bool HasWinner(const StorageList<StorageRobot>& robots, int32_t goal) {
  return std::ranges::any_of(robots.ConvertAll([&](auto robot) { return robot->score >= goal; }), std::identity());
}

// Runs one step of a race, counted from 1. Returns true if a robot has reached the goal; the robots after it then don't
// move.
template <class Row>
bool StepRacers(const StorageList<StorageRobot>& robots, const std::vector<Row>& rows, int32_t step, int32_t goal) {
  for (auto robot : robots) {
    const auto row = std::ranges::find(rows, *robot->difficult, &Row::Difficult);
    if (row == rows.end()) continue;
    if (size_t(step) <= row->StepScore.size()) {
      robot->score = row->StepScore[size_t(step) - 1];
    } else {
      // 0: scores, 1: doesn't, 2: loses its whole score
      const int32_t outcome = CommonUtils::GetRandomWeightResult(row->StepRandomWeight);
      const bool scores = outcome == 0 || robot->notAddScoreTimes >= row->NotAddLimit;
      if (!scores && outcome == 2 && robot->failTimes < row->FailLimit) {
        robot->score = 0;
        ++robot->failTimes;
      }
      robot->score += int32_t(scores);
      robot->notAddScoreTimes = scores ? 0 : robot->notAddScoreTimes + 1;
    }
    if (robot->score >= goal) return true;
  }
  return false;
}
