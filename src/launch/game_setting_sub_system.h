#pragma once
#include <optional>
#include "core/sub_system.h"

// Engine settings that the game changes.
class GameSettingSubSystem : public GlobalSystem<GameSettingSubSystem>, public IStart {
 public:
  void Start() override;  // turns multi-touch on
  // Turns the shadows of solid objects on or off. Turning them on restores the earlier setting.
  void EnableLightMap(bool enable);

 private:
  std::optional<float> shadowFloor_;  // the earlier setting, while the shadows are off
};
