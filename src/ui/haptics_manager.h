#pragma once
#include <cstdint>
#include <span>
#include "core/enums/sdk.h"

// Short vibrations, as patterns or by length. They ignore the player's settings, so most code should use ShakeManager,
// which checks them.
class HapticsManager {
 public:
  static void Init() { active_ = true; }  // nothing vibrates before this
  static void Vibrate(int64_t milliseconds);
  static void Haptics(HapticTypes type);

  struct Pulse {
    int64_t milliseconds = 0;
    int32_t strength = 0;  // up to 255; 0: a pause
  };
  static inline void (*play)(std::span<const Pulse>) = nullptr;  // drives the motor; null: the device can't vibrate

 private:
  static inline bool active_ = false;
};
