#include "modes/match/level_lists.h"

#include <algorithm>
#include <map>
#include <span>
#include <string>

#include "config/game_config_manager.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

// Of each list the events in their order. What stands in one group excludes each other: only the first that is shown.
struct Place {
  std::string_view event;
  int8_t group = 0;
};
constexpr Place kStrip[] = {
    {"WeeklyChallenge", 1},
    {"CollectCoin", 2},
    {"CollectDiamond", 2},
    {"CollectGuild", 3},
};
constexpr Place kBefore[] = {{"WinStreak", 1}, {"SpeedRace", 1}, {"BoxingDuel", 1}};
constexpr Place kDuring[] = {{"BoxingDuel", 1}};
constexpr Place kWon[] = {
    {"Monopoly", 1}, {"IslandDecoration", 1}, {"IslandDecoration2", 1}, {"Persist", 1},
    {"Marbles", 1},  {"SuperStar", 1},        {"Partner", 1},
};
constexpr Place kAtStake[] = {
    {"Hat", 1},        {"WinStreak", 2},        {"SpeedRace", 3},
    {"Monopoly", 4},   {"IslandDecoration", 4}, {"IslandDecoration2", 4},
    {"Marbles", 4},    {"SuperStar", 4},        {"SuperWinstreak", 5},
    {"BoxingDuel", 6}, {"FruitWinstreak", 7},   {"Partner", 8},
};
constexpr Place kLost[] = {
    {"Hat", 1},       {"WinStreak", 2},        {"SpeedRace", 3},         {"SuperWinstreak", 4},
    {"Monopoly", 5},  {"IslandDecoration", 5}, {"IslandDecoration2", 5}, {"Marbles", 5},
    {"SuperStar", 5}, {"BoxingDuel", 6},       {"FruitWinstreak", 7},    {"Partner", 8},
};
constexpr Place kRevive[] = {{"ReviveGiftPack", 1}, {"GoldenPass", 1}};  // as the table of their order numbers them
constexpr std::string_view kGains[] = {
    "GoldenPass", "Gathered",     "SpeedRace", "HappyFood",         "Marbles",
    "Partner",    "SlotGiftPack", "Monopoly",  "IslandDecoration2",
};
constexpr std::string_view kLosses[] = {"Stars",   "Life",    "GoldenPass", "HappyFood",
                                        "Marbles", "Partner", "Monopoly",   "Gathered"};
constexpr std::string_view kSteps[] = {"WinStreak", "BoxingDuel"};

std::span<const Place> PlacesOf(LevelMoment moment) {
  switch (moment) {
    case LevelMoment::Strip:
      return kStrip;
    case LevelMoment::Before:
      return kBefore;
    case LevelMoment::During:
      return kDuring;
    case LevelMoment::Won:
      return kWon;
    case LevelMoment::AtStake:
      return kAtStake;
    case LevelMoment::Lost:
      return kLost;
    case LevelMoment::Revive:
      return kRevive;
    default:
      return {};
  }
}

std::vector<Place> OrderOf(LevelMoment moment) {
  const auto places = PlacesOf(moment);
  auto& rows = GameConfigManager::Instance()->RevivePriorityList();
  if (moment != LevelMoment::Revive || rows.empty()) return {places.begin(), places.end()};
  std::vector<Place> order;
  for (int32_t number : rows.front().Priority)
    if (number > 0 && size_t(number) <= places.size()) order.push_back(places[size_t(number) - 1]);
  return order;
}

struct Lists {
  std::map<std::pair<LevelMoment, std::string_view>, LevelPanel> panels;
  std::map<std::string_view, LevelGain> gains;
  std::map<std::pair<LevelEnd, std::string_view>, LevelStep> steps;
};
Lists& All() {
  static auto* lists = new Lists;
  return *lists;
}

// One under a wrong name would never be shown, and nobody would miss it.
void FindLost() {
  const auto tell = [](std::string_view event) { LogFault("a level has no place for " + std::string(event)); };
  for (auto& [key, panel] : All().panels)
    if (!std::ranges::count(PlacesOf(key.first), key.second, &Place::event)) tell(key.second);
  for (auto& [event, gain] : All().gains)
    if (!std::ranges::count(kGains, event) && !std::ranges::count(kLosses, event)) tell(event);
  for (auto& [key, step] : All().steps)
    if (!std::ranges::count(kSteps, key.second)) tell(key.second);
}

}  // namespace

bool RegisterLevelPanel(const LevelPanel& panel) {
  return All().panels.emplace(std::pair(panel.moment, panel.event), panel).second;
}
std::vector<const LevelPanel*> FindLevelPanels(LevelMoment moment) {
  FindLost();
  std::vector<const LevelPanel*> found;
  int8_t taken = 0;
  const auto registered = moment == LevelMoment::Lost ? LevelMoment::AtStake : moment;
  for (auto& place : OrderOf(moment)) {
    auto panel = All().panels.find({registered, place.event});
    if (place.group == taken || panel == All().panels.end()) continue;
    bool shown = false;
    Guarded(place.event, [&] { shown = panel->second.shown(); });
    if (shown) found.push_back(&panel->second), taken = place.group;
  }
  return found;
}
const LevelPanel* FindLevelPanel(LevelMoment moment) {
  auto found = FindLevelPanels(moment);
  return found.empty() ? nullptr : found.front();
}

bool RegisterLevelGain(std::string_view event, LevelGain gain) { return All().gains.emplace(event, gain).second; }
std::vector<TMatchRewardItemData> FindLevelGains(bool won, std::string_view only,
                                                 const std::vector<TMatchRewardItemData>& gathered) {
  std::vector<TMatchRewardItemData> found;
  for (auto event : won ? std::span<const std::string_view>(kGains) : std::span<const std::string_view>(kLosses)) {
    if (event == "Gathered") found.insert(found.end(), gathered.begin(), gathered.end());
    if (auto gain = All().gains.find(event); gain != All().gains.end() && (only.empty() || only == event))
      Guarded(event, [&] {
        if (auto item = gain->second(won); item.num > 0) found.push_back(std::move(item));
      });
  }
  return found;
}

bool RegisterLevelStep(std::string_view event, LevelEnd end, LevelStep open) {
  return All().steps.emplace(std::pair(end, event), open).second;
}
Task<> RunLevelSteps(LevelEnd end) {
  for (auto event : kSteps) {
    auto step = All().steps.find({end, event});
    if (step == All().steps.end()) continue;
    Completion<bool> over;
    Guarded(event, [&] { step->second(LobbyTurn([over] { over.Set(true); })); });
    if (!over.IsSet()) co_await over;
  }
}
