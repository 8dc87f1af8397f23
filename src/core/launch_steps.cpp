#include "core/launch_steps.h"

#include <span>
#include <string>

#include "engine/object/log.h"

namespace {

struct Step {
  std::string_view name;
  void (*run)() = nullptr;
};
constinit Step before[] = {{"Heads"}, {"DayChange"}, {"ExchangeEvents"}};
constinit Step after[] = {
    {"FirstGifts"},   {"RedPoints"},      {"Language"},        {"MiniGames"},        {"IslandAreas"},
    {"ABContainers"}, {"ScrewShopGroup"}, {"ScrewChest"},      {"Worlds"},           {"ScrewLevelGroup"},
    {"Promotions"},   {"Announcements"},  {"MiniGameSupport"}, {"PlayerProperties"},
};

void Run(std::span<Step> steps) {
  for (auto& step : steps)
    if (step.run) engine::Guarded(step.name, step.run);
}

}  // namespace

bool RegisterLaunchStep(std::string_view name, void (*run)()) {
  for (std::span<Step> steps : {std::span<Step>(before), std::span<Step>(after)})
    for (auto& step : steps)
      if (step.name == name) return step.run = run, true;
  return engine::LogFault("not in the list of launch steps: " + std::string(name)), false;
}
void RunStepsBeforeLogin() { Run(before); }
void RunStepsAfterLogin() { Run(after); }
