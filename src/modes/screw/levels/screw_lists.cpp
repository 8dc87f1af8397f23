#include "modes/screw/levels/screw_lists.h"

#include <string>

#include "engine/object/completion.h"
#include "engine/object/log.h"

using namespace engine;

namespace {
// In the order in which they come.
struct Step {
  std::string_view event;
  LevelEnd end;
  LevelStep open = nullptr;
};
constinit Step steps[] = {{"WaveDuel", LevelEnd::Winning}, {"WinStreak", LevelEnd::Won}, {"WinStreak", LevelEnd::Lost}};
}  // namespace

bool RegisterScrewStep(std::string_view event, LevelEnd end, LevelStep open) {
  for (auto& step : steps)
    if (step.event == event && step.end == end && !step.open) return step.open = open;
  return LogFault("no place at a screw level's end for " + std::string(event)), false;
}
Task<> RunScrewSteps(LevelEnd end) {
  for (auto& step : steps) {
    if (step.end != end || !step.open) continue;
    Completion<bool> over;
    Guarded(step.event, [&] { step.open(LobbyTurn([over] { over.Set(true); })); });
    if (!over.IsSet()) co_await over;
  }
}
