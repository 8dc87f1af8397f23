#pragma once
#include <string>
#include <string_view>
#include "storage/event_record.h"

// What the player did in earlier runs of an event, to be settled when a new one is listed: its first record drops them.
template <class Record, class Settle>
void EachEarlierRun(StorageDictionary<std::string, Record>& records, std::string_view present, Settle settle) {
  for (size_t i = 0; i < records.Count(); ++i)
    if (auto [run, record] = records.At(i); run != EventKey(present)) settle(*record);
}
