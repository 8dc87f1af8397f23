#pragma once
#include "core/debug_values.h"
#include "storage/event_record.h"

// Returns the record of an event's present run, for debug_options.cpp. If the event hasn't begun its record yet, let it
// do so first: a record that is made here has only default values.
template <class Event, class Record>
Record& DebugRecord(StorageDictionary<std::string, Record>& records) {
  return *EventRecord(records, Event::Instance()->Run().id, [](std::string_view) { return true; });
}
