#include "tests/liveops/calendar.h"

#include "core/enum_name.h"
#include "core/services/server_time_service.h"
#include "engine/data/json.h"
#include "engine/files/files.h"

using namespace engine;

namespace {

constexpr char kFolder[] = "server/calendar/";
constexpr uint64_t kHour = 3600'000;

void Copy(JsonReader& from, JsonWriter& to) {
  std::string text;
  std::string_view name;
  bool yes = false;
  switch (from.Next()) {
    case JsonKind::Object:
      to.BeginObject();
      for (from.BeginObject(); from.NextMember(name);) to.Key(name), Copy(from, to);
      return to.EndObject();
    case JsonKind::Array:
      to.BeginArray();
      for (from.BeginArray(); from.NextItem();) Copy(from, to);
      return to.EndArray();
    case JsonKind::Number:
      return to.WriteNumberText(from.ReadNumberText());
    case JsonKind::Bool:
      from.Read(yes);
      return to.Write(yes);
    case JsonKind::Text:
      from.Read(text);
      return to.Write(text);
    default:
      from.Skip();
      return to.WriteNull();
  }
}

}  // namespace

ListedEvent FromCalendar(const std::string& name) {
  std::string text;
  ReadFile(kFolder + name + ".json", text);
  JsonReader in(text);
  ListedEvent event{.id = name + "-1"};
  uint64_t hours = 0, reward = 0;
  std::string_view member;
  std::string kind;
  for (in.BeginObject(); in.NextMember(member);) {
    if (member == "type") {
      in.Read(kind);
    } else if (member == "subType") {
      in.Read(event.subType);
    } else if (member == "hours") {
      in.Read(hours);
    } else if (member == "rewardHours") {
      in.Read(reward);
    } else if (member == "config") {
      JsonWriter out;
      Copy(in, out);
      event.tables = out.Text();
    } else {
      in.Skip();
    }
  }
  ParseEnum(kind, event.kind);
  event.start = ServerTime::Get().NowMs() - kHour;
  event.end = event.start + hours * kHour;
  event.rewardEnd = event.end + reward * kHour;
  return event;
}

std::vector<std::string> CalendarNames() {
  std::vector<std::string> names;
  for (auto& file : ListFiles(kFolder))
    if (file.ends_with(".json")) names.push_back(file.substr(0, file.size() - 5));
  return names;
}
