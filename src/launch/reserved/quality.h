#pragma once
#include <cstdint>
#include "core/sub_system.h"

// Lowers the graphics quality when the home world runs slowly. Never raises it again.
class QualitySubSystem : public GlobalSystem<QualitySubSystem>, public IStart {
 public:
  enum class QualityLevel : int32_t { VeryLow, Low, Medium, High, MobileHigh, Ultra };
  void Start() override { AutoApply(); }
  void AutoApply();  // sets the level that the device can handle
  void EnterHome();
  void AdjustHomeByFps(float fps);
  static bool IsBlackScreen();  // whether the scene's camera shows an almost black picture
  QualityLevel CurrentLevel() const { return currentLevel_; }

 private:
  QualityLevel currentLevel_ = QualityLevel::MobileHigh;
};
