#pragma once
#include <cstdint>

// How powerful the device is. Weak devices, up to the level Low, get smaller pictures and render fewer pixels.
class QualityMgr {
 public:
  enum class QualityLevel : int32_t { VeryLow, Low, Medium, High, VeryHigh };
  static inline QualityLevel Level = QualityLevel::Medium;
  static inline int32_t originalWidth = 0, originalHeight = 0;  // of the screen, in pixels
  static void MatchQuality();                                   // called once at the start; decides by the memory
  static void FitDeviceLevel();                                 // applies Level; call it after changing that
  // Renders about this many pixels, in the screen's own proportions. Has no effect on screens that don't have more than
  // that.
  static void SetDesignContentScale(int32_t designWidth, int32_t designHeight);
};
