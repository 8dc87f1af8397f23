#pragma once
#include "config/table.h"

// Returns the row with the prize of a rank: the first one whose Ranking contains it, either as a single rank or as a
// range (from, to). Null if the rank wins nothing.
template <class Row>
RowRef<Row> RankRow(const std::vector<Row>& rows, int32_t rank) {
  for (const Row& row : rows)
    if (!row.Ranking.empty() && row.Ranking.front() <= rank && rank <= row.Ranking[row.Ranking.size() > 1]) return &row;
  return nullptr;
}
