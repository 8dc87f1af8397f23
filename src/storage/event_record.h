#pragma once
#include "engine/data/text.h"
#include "storage/record.h"

// A time that a record keeps as a text, in ms; 0 for what is none.
inline uint64_t TimeOf(std::string_view text) {
  uint64_t ms = 0;
  return engine::ParseNumber(text, ms) ? ms : 0;
}
template <Save save>
uint64_t TimeOf(const Stored<std::string, save>& text) {
  return TimeOf(std::string_view(*text));
}

// Under which an event keeps its record.
inline std::string EventKey(std::string_view activityId) { return "Activity_" + std::string(activityId); }

// The record of a running event. The first to ask makes it, with the values that `begin` sets, and drops the records of
// events that are over: those whose activity `isListed` no longer knows. Events that run side by side and share a map
// thus leave each other's records alone.
template <class Record, class IsListed, class Begin>
engine::Ref<Record> EventRecord(StorageDictionary<std::string, Record>& records, std::string_view activityId,
                                IsListed isListed, Begin begin) {
  std::string key = EventKey(activityId);
  if (auto known = records.Get(key)) return known;
  if (!activityId.empty())
    for (size_t i = records.Count(); i-- > 0;) {
      std::string other = records.At(i).first;
      if (!isListed(std::string_view(other).substr(std::min(other.size(), EventKey("").size())))) records.Remove(other);
    }
  auto record = records.Add(key, engine::New<Record>());
  begin(*record);
  return record;
}
template <class Record, class IsListed>
engine::Ref<Record> EventRecord(StorageDictionary<std::string, Record>& records, std::string_view activityId,
                                IsListed isListed) {
  return EventRecord(records, activityId, isListed, [](Record&) {});
}
