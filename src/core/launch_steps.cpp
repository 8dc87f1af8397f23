#include "core/launch_steps.h"

#include <algorithm>

#include "core/place_list.h"
#include "engine/object/log.h"

namespace {

constexpr std::string_view kBefore[] = {
    "Heads",
    "LevelChest",
    "DayChange",
};
constexpr std::string_view kAfter[] = {
    "FirstGifts",      "IslandAreas", "ABContainers", "ScrewShopGroup", "ScrewChest",      "Worlds",
    "ScrewLevelGroup", "ScrewPage",   "Promotions",   "Announcements",  "MiniGameSupport", "PlayerProperties",
};
constinit PlaceList<void (*)()> before{"launch steps before the login", kBefore};
constinit PlaceList<void (*)()> after{"launch steps after the login", kAfter};

void Run(const PlaceList<void (*)()>& steps) {
  for (auto* step : steps) engine::Guarded(step->name, step->value);
}

}  // namespace

bool RegisterLaunchStep(std::string_view name, void (*run)()) {
  return (std::ranges::count(kBefore, name) ? before : after).Fill(name, run);
}
void RunStepsBeforeLogin() { Run(before); }
void RunStepsAfterLogin() { Run(after); }
