#include "modes/match/level_lists.h"

#include <algorithm>
#include <span>

#include "config/game_config_manager.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

constexpr std::string_view kStrip[] = {"WeeklyChallenge", "CollectCoin", "CollectDiamond", "CollectGuild", kOthers};
constexpr std::string_view kBefore[] = {"WinStreak", "SpeedRace", "BoxingDuel", kOthers};
constexpr std::string_view kDuring[] = {"BoxingDuel"};
constexpr std::string_view kWon[] = {"Monopoly", "IslandDecoration", "IslandDecoration2", "Persist",
                                     "Marbles",  "SuperStar",        "Partner",           kOthers};
constexpr std::string_view kAtStake[] = {
    "Hat",     "WinStreak", "SpeedRace",      "Monopoly",   "IslandDecoration", "IslandDecoration2",
    "Marbles", "SuperStar", "SuperWinstreak", "BoxingDuel", "FruitWinstreak",   "Partner",
    kOthers};
constexpr std::string_view kLost[] = {"Hat",       "WinStreak",        "SpeedRace",         "SuperWinstreak",
                                      "Monopoly",  "IslandDecoration", "IslandDecoration2", "Marbles",
                                      "SuperStar", "BoxingDuel",       "FruitWinstreak",    "Partner",
                                      kOthers};
static_assert(std::ranges::is_permutation(kLost, kAtStake), "they are registered once for both");
constexpr std::string_view kRevive[] = {"ReviveGiftPack", "GoldenPass"};  // RevivePriorityList numbers them from 1

// Indexed by LevelMoment.
constinit PlaceList<LevelPanel> panels[] = {
    {"strips before a level", kStrip},     {"plans before a level", kBefore},
    {"tips in a level", kDuring},          {"panels of a win", kWon},
    {"what is at stake", kAtStake},        {"registered as at stake", {}},
    {"offers to revive a level", kRevive}, {"of screws alone", {}},
};

// Of each of these groups, only the first panel is shown.
constexpr std::string_view kBoxes[] = {"CollectCoin", "CollectDiamond"};
constexpr std::string_view kBoards[] = {"Monopoly", "IslandDecoration", "IslandDecoration2", "Marbles", "SuperStar"};
constexpr std::span<const std::string_view> kOneOf[] = {kBoxes, kBoards};

constexpr char kPass[] = "GoldenPass";
constexpr std::string_view kGains[] = {"Stars",   "Life",    kPass,          "SpeedRace", "HappyFood",
                                       "Marbles", "Partner", "SlotGiftPack", "Monopoly",  "IslandDecoration2",
                                       kOthers};
constinit PlaceList<LevelGain> gains{"gains of a level", kGains};

constexpr std::string_view kWonSteps[] = {"WinStreak", "BoxingDuel"}, kLostSteps[] = {"WinStreak"};
constinit PlaceList<LevelStep> steps[] = {
    {"of screws alone", {}}, {"steps after a win", kWonSteps}, {"steps after a loss", kLostSteps}};

std::vector<std::string_view> OrderOf(LevelMoment moment) {
  std::vector<std::string_view> order;
  if (moment == LevelMoment::Lost) {
    order.assign(std::begin(kLost), std::end(kLost));
    for (auto* panel : panels[size_t(LevelMoment::AtStake)])
      if (!std::ranges::count(kLost, panel->name)) order.push_back(panel->name);
    return order;
  }
  auto& rows = GameConfigManager::Instance()->RevivePriorityList();
  if (moment == LevelMoment::Revive && !rows.empty()) {
    for (int32_t number : rows.front().Priority)
      if (number > 0 && size_t(number) <= std::size(kRevive)) order.push_back(kRevive[size_t(number) - 1]);
    return order;
  }
  for (auto* panel : panels[size_t(moment)]) order.push_back(panel->name);
  return order;
}

}  // namespace

bool RegisterLevelPanel(const LevelPanel& panel) { return panels[size_t(panel.moment)].Fill(panel.event, panel); }
std::vector<const LevelPanel*> FindLevelPanels(LevelMoment moment) {
  std::vector<const LevelPanel*> found;
  std::vector<std::span<const std::string_view>> taken;
  auto& registered = panels[size_t(moment == LevelMoment::Lost ? LevelMoment::AtStake : moment)];
  for (auto event : OrderOf(moment)) {
    auto* panel = registered.Find(event);
    const auto among = [event](auto& group) { return std::ranges::count(group, event) > 0; };
    if (!panel || std::ranges::any_of(taken, among)) continue;
    bool shown = false;
    Guarded(event, [&] { shown = panel->shown(); });
    if (!shown) continue;
    found.push_back(panel);
    for (auto group : kOneOf)
      if (among(group)) taken.push_back(group);
  }
  return found;
}
const LevelPanel* FindLevelPanel(LevelMoment moment) {
  auto found = FindLevelPanels(moment);
  return found.empty() ? nullptr : found.front();
}

bool RegisterLevelGain(std::string_view event, LevelGain gain) { return gains.Fill(event, gain); }
std::vector<TMatchRewardItemData> FindLevelGains(bool won, std::string_view only,
                                                 const std::vector<TMatchRewardItemData>& gathered) {
  std::vector<TMatchRewardItemData> found;
  size_t afterPass = 0;
  for (auto* gain : gains) {
    if (only.empty() || only == gain->name)
      Guarded(gain->name, [&] {
        if (auto item = gain->value(won); item.num > 0) found.push_back(std::move(item));
      });
    if (gain->name == kPass) afterPass = found.size();
  }
  found.insert(won ? found.begin() + ptrdiff_t(afterPass) : found.end(), gathered.begin(), gathered.end());
  return found;
}

bool RegisterLevelStep(std::string_view event, LevelEnd end, LevelStep open) {
  return steps[size_t(end)].Fill(event, open);
}
Task<> RunLevelSteps(LevelEnd end) { return RunSteps(steps[size_t(end)]); }
Task<> RunSteps(std::reference_wrapper<const PlaceList<LevelStep>> list) {
  for (auto* step : list.get())
    co_await Shown(std::string(step->name), [step](LobbyTurn turn) { step->value(std::move(turn)); });
}
Task<> Shown(std::string what, std::function<void(LobbyTurn)> open) {
  Completion<bool> over;
  Guarded(what, [&] { open(LobbyTurn([over] { over.Set(true); })); });
  if (!over.IsSet()) co_await over;
}
