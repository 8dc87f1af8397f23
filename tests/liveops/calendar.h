#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>
#include "liveops/framework/live_event.h"

// Events of the server's calendar, by the names of their files, as its list has them an hour after their start:
//   ActivityModel::Instance().Take({FromCalendar("collect_coin")});
ListedEvent FromCalendar(const std::string& name);
std::vector<std::string> CalendarNames();
std::map<std::string, std::string> CalendarTables();  // of all of them, by name
// All that the server lists at this moment.
std::vector<ListedEvent> ListedByServer();
