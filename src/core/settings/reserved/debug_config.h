#pragma once
#include <cstdint>

#include "core/settings/settings.h"

// Values for experiments.
struct DebugConfigController {
  int32_t _maxEnergy = 5;

  static DebugConfigController& Instance() { return SettingsOf<DebugConfigController>("DebugConfigController"); }
};
