#include "launch/game_setting_sub_system.h"

#include <utility>

#include "core/composition.h"
#include "engine/draw/mesh.h"
#include "engine/ui/touch.h"

GAME_SYSTEM(GameSettingSubSystem);

void GameSettingSubSystem::Start() { engine::Touches::SetSeveralFingers(true); }
void GameSettingSubSystem::EnableLightMap(bool enable) {
  if (enable != shadowFloor_.has_value()) return;
  float& floor = engine::SolidLight().floor;
  if (enable)
    floor = *std::exchange(shadowFloor_, {});
  else
    shadowFloor_ = std::exchange(floor, engine::MeshLight().floor);
}
