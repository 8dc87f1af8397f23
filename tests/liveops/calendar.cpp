#include "tests/liveops/calendar.h"

#include <cstdio>

#include "core/enum_name.h"
#include "core/services/server_time_service.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

using namespace engine;

ListedEvent FromCalendar(const std::string& name) {
  // As the server reads it.
  std::string text;
  FILE* node = popen(Format("node -e \"const event = require('./server/src/calendar').read('{0}');"
                            "console.log(JSON.stringify({{...event, config: JSON.stringify(event.config)}}))\"",
                            name)
                         .c_str(),
                     "r");
  for (char part[4096]; size_t size = fread(part, 1, sizeof part, node);) text.append(part, size);
  pclose(node);
  JsonReader in(text);
  ListedEvent event{.id = name + "-1"};
  uint64_t hours = 0, reward = 0;
  std::string_view member;
  std::string kind;
  for (in.BeginObject(); in.NextMember(member);) {
    if (member == "type")
      in.Read(kind);
    else if (member == "subType")
      in.Read(event.subType);
    else if (member == "hours")
      in.Read(hours);
    else if (member == "rewardHours")
      in.Read(reward);
    else if (member == "config")
      in.Read(event.tables);
    else
      in.Skip();
  }
  constexpr uint64_t kHour = 3600'000;
  ParseEnum(kind, event.kind);
  event.start = ServerTime::Get().NowMs() - kHour;
  event.end = event.start + hours * kHour;
  event.rewardEnd = event.end + reward * kHour;
  return event;
}

std::vector<std::string> CalendarNames() {
  std::vector<std::string> names;
  for (auto& file : ListFiles("server/calendar"))
    if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
  return names;
}
