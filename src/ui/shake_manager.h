#pragma once
#include "core/manager.h"
#include "ui/haptics_manager.h"

// Short vibrations, unless the player has turned them off.
class ShakeManager : public Singleton<ShakeManager> {
 public:
  ShakeManager() { HapticsManager::Init(); }
  bool ShakeClose() const;
  void ShakeSelection() { Shake(HapticTypes::Selection); }
  void ShakeLight() { Shake(HapticTypes::Light); }
  void ShakeMedium() { Shake(HapticTypes::Medium); }
  void ShakeSuccess() { Shake(HapticTypes::Success); }
  void Shake(int64_t milliseconds) {
    if (!ShakeClose()) HapticsManager::Vibrate(milliseconds);
  }

 private:
  void Shake(HapticTypes type) {
    if (!ShakeClose()) HapticsManager::Haptics(type);
  }
};
