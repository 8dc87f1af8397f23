#pragma once
#include "core/debug_values.h"
#include "storage/event_record.h"

// For debug_options.cpp: the record of an event's present run. Whoever may be the first to ask has the event begin it.
template <class Event, class Record>
Record& DebugRecord(StorageDictionary<std::string, Record>& records) {
  return *EventRecord(records, Event::Instance()->Run().id, [](std::string_view) { return true; });
}
