#include "modes/screw/play/screw_lists.h"

#include "engine/object/log.h"

using namespace engine;

namespace {

constexpr char kWeek[] = "WeeklyChallenge";
constexpr std::string_view kDuring[] = {"WaveDuel"}, kAtStake[] = {kWeek, "WinStreak", "WinStreak60", kOthers},
                           kRevive[] = {"GoldenPass", "ReviveGiftPack"}, kStanding[] = {"SealSpeedRace"};
// One list for each LevelMoment, in its order. At those with {}, only the triple match shows panels.
constinit PlaceList<LevelPanel> panels[] = {
    {"screws: strips", {}},
    {"screws: plans", {}},
    {"tips in a screw level", kDuring},
    {"screws: panels of a win", {}},
    {"screws at stake", kAtStake},
    {"screws: lost", {}},
    {"offers to revive a screw level", kRevive},
    {"standings after a screw level", kStanding},
};

constexpr std::string_view kGains[] = {kWeek, "GoldenPass", kOthers};
constinit PlaceList<LevelGain> gains{"gains of a screw level", kGains};

constexpr std::string_view kWinning[] = {"WaveDuel"}, kWon[] = {"WinStreak"}, kLost[] = {"WinStreak"};
constinit PlaceList<LevelStep> steps[] = {{"steps before a screw level's win", kWinning},
                                          {"steps after a screw level's win", kWon},
                                          {"steps after a screw level's loss", kLost}};

TMatchRewardItemData Ask(std::string_view event, LevelGain gain) {
  TMatchRewardItemData item;
  Guarded(event, [&] { item = gain(true); });
  return item;
}

}  // namespace

bool RegisterScrewPanel(const LevelPanel& panel) { return panels[size_t(panel.moment)].Fill(panel.event, panel); }
std::vector<const LevelPanel*> FindScrewPanels(LevelMoment moment) {
  std::vector<const LevelPanel*> found;
  for (auto* panel : panels[size_t(moment)])
    Guarded(panel->name, [&] {
      if (panel->value.shown()) found.push_back(&panel->value);
    });
  return found;
}

bool RegisterScrewGain(std::string_view event, LevelGain gain) { return gains.Fill(event, gain); }
std::vector<TMatchRewardItemData> FindScrewGains() {
  std::vector<TMatchRewardItemData> found;
  for (auto* gain : gains)
    if (auto item = Ask(gain->name, gain->value); item.num > 0) found.push_back(std::move(item));
  return found;
}
int32_t ScrewsForWeeklyChallenge() {
  auto* gain = gains.Find(kWeek);
  return gain ? Ask(kWeek, *gain).num : 0;
}

bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open) {
  return steps[size_t(end)].Fill(event, open);
}
Task<> RunScrewSteps(LevelEnd end) { return RunSteps(steps[size_t(end)]); }
