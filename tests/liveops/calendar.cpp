#include "tests/liveops/calendar.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

using namespace engine;

namespace {

// Runs a script with the server's modules, and returns what it prints as JSON.
std::string AskServer(const std::string& script) {
  std::string text;
  FILE* node = popen(("node -e \"" + script + "\"").c_str(), "r");
  for (char part[4096]; size_t size = fread(part, 1, sizeof part, node);) text.append(part, size);
  // On a busy machine, Node.js may fail to start. Without its answer, tests would fail for no visible reason.
  EXPECT_EQ(pclose(node), 0) << "Node.js could not run " << script;
  return text;
}

}  // namespace

ListedEvent FromCalendar(const std::string& name) {
  const std::string text =
      AskServer(Format("const event = require('./server/src/calendar').read('{0}');"
                       "console.log(JSON.stringify({{...event, config: JSON.stringify(event.config)}}))",
                       name));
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

std::vector<ListedEvent> ListedByServer() {
  const std::string text = AskServer(
      Format("console.log(JSON.stringify(require('./server/src/calendar').schedule({0})))", ServerTime::Get().NowMs()));
  JsonReader in(text);
  std::vector<ListedEvent> events;
  std::string_view member;
  for (in.BeginArray(); in.NextItem();) {
    auto& event = events.emplace_back();
    std::string kind;
    for (in.BeginObject(); in.NextMember(member);) {
      if (member == "activity_id")
        in.Read(event.id);
      else if (member == "activity_type")
        in.Read(kind);
      else if (member == "activity_sub_type")
        in.Read(event.subType);
      else if (member == "start_time")
        in.Read(event.start);
      else if (member == "end_time")
        in.Read(event.end);
      else if (member == "reward_end_time")
        in.Read(event.rewardEnd);
      else if (member == "config")
        in.Read(event.tables);
      else
        in.Skip();
    }
    ParseEnum(kind, event.kind);
  }
  return events;
}
std::vector<std::string> CalendarNames() {
  std::vector<std::string> names;
  for (auto& file : ListFiles("server/calendar"))
    if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
  return names;
}
std::map<std::string, std::string> CalendarTables() {
  const std::string text = AskServer(
      "const calendar = require('./server/src/calendar'), all = {};"
      "for (const file of require('fs').readdirSync('server/calendar').filter(f => f.endsWith('.json')))"
      "  all[file.slice(0, -5)] = JSON.stringify(calendar.read(file.slice(0, -5)).config);"
      "console.log(JSON.stringify(all))");
  JsonReader in(text);
  std::map<std::string, std::string> tables;
  std::string_view name;
  for (in.BeginObject(); in.NextMember(name);) in.Read(tables[std::string(name)]);
  return tables;
}
