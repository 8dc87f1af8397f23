#pragma once
#include <cstdint>

// How strong the device is. Weak ones get the small pictures.
class QualityMgr {
 public:
  enum class QualityLevel : int32_t { VeryLow, Low, Medium, High, VeryHigh };
  static inline QualityLevel Level = QualityLevel::Medium;
  static void MatchQuality();    // once, at the start: by the device's memory
  static void FitDeviceLevel();  // after the level was set by hand
};
