#pragma once
#include "core/manager.h"
#include "engine/platform/platform.h"

// Short buzzes under the finger, unless the player has switched them off.
class ShakeManager : public Singleton<ShakeManager> {
 public:
  bool ShakeClose() const;
  void ShakeSelection() { Shake(engine::Buzz::Selection); }
  void ShakeLight() { Shake(engine::Buzz::Light); }
  void ShakeMedium() { Shake(engine::Buzz::Medium); }

 private:
  void Shake(engine::Buzz buzz);
};
