#pragma once
#include "config/table.h"

// What a rank wins: the first row whose Ranking holds it, as one rank or as from and to. None: it wins nothing.
template <class Row>
RowRef<Row> RankRow(const std::vector<Row>& rows, int32_t rank) {
  for (const Row& row : rows)
    if (!row.Ranking.empty() && row.Ranking.front() <= rank && rank <= row.Ranking[row.Ranking.size() > 1]) return &row;
  return nullptr;
}
