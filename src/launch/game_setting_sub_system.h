#pragma once
#include <optional>
#include "core/sub_system.h"

// Switches of the engine that the game sets at its start.
class GameSettingSubSystem : public GlobalSystem<GameSettingSubSystem>, public IStart {
 public:
  void Start() override;  // several fingers count
  // The shadows of solid things. What was there before comes back with them.
  void EnableLightMap(bool enable);

 private:
  std::optional<float> shadowFloor_;  // put aside
};
