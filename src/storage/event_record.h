#pragma once
#include "engine/data/text.h"
#include "storage/record.h"

// Returns a time in ms that a record stores as text; 0 if the text isn't a number.
inline uint64_t TimeOf(std::string_view text) {
  uint64_t ms = 0;
  return engine::ParseNumber(text, ms) ? ms : 0;
}
template <Save save>
uint64_t TimeOf(const Stored<std::string, save>& text) {
  return TimeOf(std::string_view(*text));
}

// Returns the storage key of an event's record.
inline std::string EventKey(std::string_view activityId) { return "Activity_" + std::string(activityId); }

// Returns the record of a running event. The first call creates it, lets `begin` set its initial values, and removes
// the records of events that are over, which are those for which `isListed` returns false. So events that run at the
// same time can share a map.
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
