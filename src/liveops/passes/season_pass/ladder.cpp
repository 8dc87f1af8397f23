#include "liveops/passes/season_pass/ladder.h"

#include <algorithm>

bool PassLadder::IsValid() const {
  if (rows.size() < 2 || step < 1 || rows[0]->Point != 0) return false;
  for (size_t i = 0; i < rows.size(); ++i) {
    auto& row = *rows[i];
    if (row.Level != int32_t(i) || (i > 0 && row.Point <= rows[i - 1]->Point)) return false;
    if (row.FreeRewardID.empty() || row.FreeRewardID.size() != row.FreeRewardCnt.size() ||
        row.PayRewardID.size() != row.PayRewardCnt.size())
      return false;
  }
  return true;
}

int32_t PassLadder::LevelAt(int32_t points) const {
  if (points <= 0) return 0;
  if (points > Last().Point) return Last().Level + (points - Last().Point) / step;
  auto above = std::ranges::find_if(rows, [&](auto* row) { return row->Point > points; });
  return above == rows.end() ? Last().Level : (*above)->Level - 1;
}
int32_t PassLadder::Reported(int32_t points) const {
  if (points <= 0) return 0;
  if (points >= Last().Point) return Last().Level + (points - Last().Point > step);
  auto reached = std::ranges::find_if(rows, [&](auto* row) { return row->Point >= points; });
  return std::max(0, (*reached)->Level - 1);
}
int32_t PassLadder::Next(int32_t points) const {
  return points < Last().Point ? LevelAt(points) + 1 : Last().Level + 1;
}
float PassLadder::Part(int32_t points) const {
  if (points >= Last().Point) return float((points - Last().Point) % step) / float(step);
  const size_t level = size_t(LevelAt(points));
  return float(points - rows[level]->Point) / float(rows[level + 1]->Point - rows[level]->Point);
}
