#pragma once
#include <vector>
#include "core/item_data.h"
#include "storage/event_record.h"

// What the player did in earlier runs of an event, to be settled when a new one is listed: its first record drops them.
template <class Record, class Settle>
void EachEarlierRun(StorageDictionary<std::string, Record>& records, std::string_view present, Settle settle) {
  for (size_t i = 0; i < records.Count(); ++i)
    if (auto [run, record] = records.At(i); run != EventKey(present)) settle(*record);
}

// He has got this for one of them, and sees it when he comes home next.
void ShowLater(const std::vector<ItemData>& won);
