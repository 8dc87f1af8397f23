#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>
#include "liveops/framework/live_event.h"

// Returns an event of the server's calendar, by the name of its file, as it is listed an hour after its start:
//   ActivityModel::Instance().Take({FromCalendar("collect_coin")});
ListedEvent FromCalendar(const std::string& name);
std::vector<std::string> CalendarNames();
std::map<std::string, std::string> CalendarTables();  // the tables of all events, by name
// Returns everything that the server lists at this moment.
std::vector<ListedEvent> ListedByServer();
