#pragma once
#include <cstdint>

// How strong the device is. Weak ones get the small pictures, and the weakest draw fewer pixels.
class QualityMgr {
 public:
  enum class QualityLevel : int32_t { VeryLow, Low, Medium, High, VeryHigh };
  static inline QualityLevel Level = QualityLevel::Medium;
  static inline int32_t originalWidth = 0, originalHeight = 0;  // of the screen, in pixels
  static void MatchQuality();                                   // once, at the start: by the device's memory
  static void FitDeviceLevel();                                 // after the level was set by hand
  // Draws about so many pixels, in the screen's own proportions. Nothing on screens that have no more than that.
  static void SetDesignContentScale(int32_t designWidth, int32_t designHeight);
};
