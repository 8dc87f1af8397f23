#pragma once
#include <cstdint>
#include "core/sub_system.h"

// Lowers what is drawn when the home world runs slowly; never raises it again.
class QualitySubSystem : public GlobalSystem<QualitySubSystem>, public IStart {
 public:
  enum class QualityLevel : int32_t { VeryLow, Low, Medium, High, MobileHigh, Ultra };
  void Start() override { AutoApply(); }
  void AutoApply();  // as the device allows
  void EnterHome();
  void AdjustHomeByFps(float fps);
  static bool IsBlackScreen();  // whether the scene's camera sees next to nothing
  QualityLevel CurrentLevel() const { return currentLevel_; }

 private:
  QualityLevel currentLevel_ = QualityLevel::MobileHigh;
};
