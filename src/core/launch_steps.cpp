#include "core/launch_steps.h"

#include "core/place_list.h"
#include "engine/object/log.h"

namespace {

constexpr std::string_view kSteps[] = {
    // Before the login
    "Heads",
    "LevelChest",
    "DayChange",
    // After it
    "FirstGifts",
    "IslandAreas",
    "ABContainers",
    "ScrewShopGroup",
    "ScrewChest",
    "Worlds",
    "ScrewLevelGroup",
    "Promotions",
    "Announcements",
    "MiniGameSupport",
    "PlayerProperties",
};
constexpr size_t kBeforeLogin = 3;
constinit PlaceList<void (*)()> steps{"launch steps", kSteps};

void Run(bool before) {
  for (auto* step : steps)
    if ((step->place < kBeforeLogin) == before) engine::Guarded(step->name, step->value);
}

}  // namespace

bool RegisterLaunchStep(std::string_view name, void (*run)()) { return steps.Fill(name, run); }
void RunStepsBeforeLogin() { Run(true); }
void RunStepsAfterLogin() { Run(false); }
