#include "modes/screw/levels/screw_lists.h"

#include <optional>
#include <string>

#include "engine/object/completion.h"
#include "engine/object/log.h"

using namespace engine;

namespace {
// Each in the order in which they come.
struct PanelPlace {
  std::string_view event;
  LevelMoment moment;
  std::optional<LevelPanel> there = {};
};
constinit PanelPlace panels[] = {
    {"WaveDuel", LevelMoment::During},   {"SealSpeedRace", LevelMoment::Standing},
    {"WinStreak", LevelMoment::AtStake}, {"WinStreak60", LevelMoment::AtStake},
    {"GoldenPass", LevelMoment::Revive}, {"ReviveGiftPack", LevelMoment::Revive},
};
struct Gain {
  std::string_view event;
  LevelGain there = nullptr;
};
constinit Gain gains[] = {{"WeeklyChallenge"}, {"GoldenPass"}};
struct Step {
  std::string_view event;
  LevelEnd end;
  LevelStep there = nullptr;
};
constinit Step steps[] = {{"WaveDuel", LevelEnd::Winning}, {"WinStreak", LevelEnd::Won}, {"WinStreak", LevelEnd::Lost}};

// The free place that is meant for an event; none: the lists don't know it.
template <class Place, size_t count>
Place* PlaceOf(Place (&places)[count], std::string_view event, auto meant) {
  for (auto& place : places)
    if (place.event == event && !place.there && meant(place)) return &place;
  LogFault("no place at a screw level for " + std::string(event));
  return nullptr;
}
TMatchRewardItemData Ask(const Gain& gain) {
  TMatchRewardItemData item;
  if (gain.there) Guarded(gain.event, [&] { item = gain.there(true); });
  return item;
}
}  // namespace

bool RegisterScrewPanel(const LevelPanel& panel) {
  auto place = PlaceOf(panels, panel.event, [&](auto& p) { return p.moment == panel.moment; });
  if (place) place->there.emplace(panel);
  return place;
}
std::vector<const LevelPanel*> FindScrewPanels(LevelMoment moment) {
  std::vector<const LevelPanel*> found;
  for (auto& place : panels) {
    bool shown = false;
    if (place.moment == moment && place.there) Guarded(place.event, [&] { shown = place.there->shown(); });
    if (shown) found.push_back(&*place.there);
  }
  return found;
}

bool RegisterScrewGain(std::string_view event, LevelGain gain) {
  auto place = PlaceOf(gains, event, [](auto&) { return true; });
  if (place) place->there = gain;
  return place;
}
std::vector<TMatchRewardItemData> FindScrewGains() {
  std::vector<TMatchRewardItemData> found;
  for (auto& gain : gains)
    if (auto item = Ask(gain); item.num > 0) found.push_back(std::move(item));
  return found;
}
int32_t ScrewsForWeeklyChallenge() { return Ask(gains[0]).num; }

bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open) {
  auto place = PlaceOf(steps, event, [&](auto& p) { return p.end == end; });
  if (place) place->there = open;
  return place;
}
Task<> RunScrewSteps(LevelEnd end) {
  for (auto& step : steps)
    if (step.end == end && step.there)
      co_await Shown(std::string(step.event), [&](LobbyTurn turn) { step.there(std::move(turn)); });
}
Task<> Shown(std::string what, std::function<void(LobbyTurn)> open) {
  Completion<bool> over;
  Guarded(what, [&] { open(LobbyTurn([over] { over.Set(true); })); });
  if (!over.IsSet()) co_await over;
}
