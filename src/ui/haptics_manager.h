#pragma once
#include <cstdint>
#include <span>
#include "core/enums/sdk.h"

// Short vibrations, as patterns or by their length. Whether the player wants any is asked by the callers: most should
// call the ShakeManager.
class HapticsManager {
 public:
  static void Init() { active_ = true; }  // silent before
  static void Vibrate(int64_t milliseconds);
  static void Haptics(HapticTypes type);

  struct Pulse {
    int64_t milliseconds = 0;
    int32_t strength = 0;  // 0: a pause, to 255
  };
  static inline void (*play)(std::span<const Pulse>) = nullptr;  // the device's motor; none: it has none

 private:
  static inline bool active_ = false;
};
