#pragma once
#include <string>
#include <string_view>
#include "storage/event_record.h"

// Calls `settle` with the player's record of each earlier run of an event. Call it when a new run is listed, because
// the first record of the new run deletes the old ones.
template <class Record, class Settle>
void EachEarlierRun(StorageDictionary<std::string, Record>& records, std::string_view present, Settle settle) {
  for (size_t i = 0; i < records.Count(); ++i)
    if (auto [run, record] = records.At(i); run != EventKey(present)) settle(*record);
}
